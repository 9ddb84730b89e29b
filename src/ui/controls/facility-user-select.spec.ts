/*
 * Checks which colleagues the staff select offers, in which order and under which headings. The
 * same five people go into the facility's staff list and into the store, because the control takes
 * names from the one and looks up status and facility by id in the other.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngrx/store';
import { RecordOf } from '../../data/entities/records';
import { CurrentFacility } from '../../store/session/current-facility';
import { FormScreen, startForms } from '../forms/testing/form-screen';
import { VrmFacilityUserSelectComponent } from './facility-user-select';
import { added } from '../../data/testing/store';

it('offers the staff of this facility, those who are active first, and shows whoever was chosen', async () => {
  const { facility } = startForms();
  facility.set({ id: 'here' });
  const staff = [
    ['Ana', 'leave', 'here'],
    ['Ben', 'active', 'here'],
    ['Cleo', 'resigned', 'here'],
    ['Dan', 'active', 'elsewhere'],
    ['Eve', 'active', 'here'],
  ].map(([id, employmentStatus, facilityId]) => ({ id, firstName: id, employmentStatus, facilityId }));
  const named = staff.map(({ id }) => ({ id: id!, name: id! }));
  (TestBed.inject(CurrentFacility).staff as unknown as { set(all: object[]): void }).set(named);
  const facilityUsers = staff as unknown as RecordOf<'facilityUsers'>[];
  TestBed.inject(Store).dispatch(added('facilityUsers', facilityUsers));

  const inputs = { label: 'Given By', value: 'Cleo', required: true };
  const screen = await FormScreen.open(VrmFacilityUserSelectComponent, inputs);
  expect(screen.text('.chosen')).toContain('Cleo');
  const offered = async () => {
    // Opens the list; the click on the backdrop closes it again, so that each call reads a newly
    // opened one.
    await screen.tick('Given By');
    const rows = [...document.querySelectorAll('.group, .option .name')].map(({ textContent }) => textContent);
    document.querySelector<HTMLElement>('.cdk-overlay-backdrop')!.click();
    return rows;
  };
  // Dan is missing because his record belongs to another facility.
  expect(await offered()).toEqual(['Active', 'Ben', 'Eve', 'Inactive', 'Ana', 'Cleo']);
  await screen.give({ statuses: ['leave', 'resigned'] });
  // Given statuses replace the groups, so there are no headings.
  expect(await offered()).toEqual(['Ana', 'Cleo']);
});
