/*
 * Runs `markEmpty` with a stubbed date popover and checks the changes handed to the caller's
 * event.
 */
import { TestBed } from '@angular/core/testing';
import { startForms } from '../../../ui/forms/testing/form-screen';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { InventoryEmptyDateService } from './empty-date.service';

// The second package starts a week after the chosen date, so no end date is expected for it.
it.each([
  ['in use', '2027-03-09T08:00:00.000Z', { endDate: '2027-03-10T08:00:00.000Z' }],
  ['for next week', '2027-03-17T07:00:00.000Z', {}],
])('a package that is %s can be empty today', async (_, startDate, ended) => {
  startForms();
  const emptyOn = '2027-03-10T08:00:00.000Z';
  const changed = vi.fn(() => ({ type: 'changed' }));
  // Answers at once with the chosen date, so no popover has to open.
  (TestBed.inject(OverlayService) as object as { showPopover: unknown }).showPopover = async () => emptyOn;
  const item = { id: 'i1', emptyOn: null, startDate, endDate: null };
  await TestBed.inject(InventoryEmptyDateService).markEmpty(item, changed);
  expect(changed).toHaveBeenCalledWith({ id: 'i1', changes: { emptyOn, isEmpty: true, ...ended } });
});
