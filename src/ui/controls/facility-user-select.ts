/*
 * Offers a facility's staff in a `VrmSelect`, to which it hands on its own form state, value and
 * touches. The options join the names from `CurrentFacility` with the records in the store, which
 * decide on group and visibility. Opening the list dispatches a load, and the options are computed
 * anew when the store's records change.
 */
import { Component, computed, inject, input, model } from '@angular/core';
import { Store } from '@ngrx/store';
import { LookupId } from '../../core/lookups/lookups';
import { entitySelectors } from '../../data/entities/slice';
import { CurrentFacility } from '../../store/session/current-facility';
import { loadFacilityUsersForSelect } from '../../store/staff/staff';
import { Pictured, VrmAvatarComponent } from '../people/avatar';
import { Control } from './control';
import { Option } from './option';
import { VrmSelect } from './select';

type Status = LookupId<'employmentStatuses'>;
/**
 * Serves three purposes: the headings, the statuses offered by default, and those that `load` asks
 * for. A status without an entry here is offered only if `statuses` names it.
 */
const groups: Partial<Record<Status, string>> = {
  active: 'Active',
  terminated: 'Inactive',
  quit: 'Inactive',
  resigned: 'Inactive',
  leave: 'Inactive',
};
interface Colleague extends Option<string> {
  person: Pictured;
}

/** Selects a staff member. The chosen one stays visible, even after leaving the facility. */
@Component({
  selector: 'vrm-facility-user-select',
  imports: [VrmAvatarComponent, VrmSelect],
  template: `
    <vrm-select
      noOptionsText="Loading..."
      [disabled]="disabled()"
      [errors]="errors()"
      [hint]="hint()"
      [label]="label()"
      [options]="options()"
      [required]="required()"
      [touched]="touched()"
      [(value)]="value"
      (opened)="load()"
      (touch)="touch.emit()"
    >
      <ng-template #option let-colleague>
        @if (colleague.person) {
          <vrm-avatar size="32" [of]="colleague.person" />
        }
        <span translate="no" class="name">{{ colleague.name }}</span>
      </ng-template>
    </vrm-select>
  `,
  styles: `
    :host {
      display: block;
    }
    .name {
      flex: 1;
    }
  `,
})
export class VrmFacilityUserSelectComponent extends Control<string | null> {
  readonly value = model<string | null>(null);
  /** Offers staff with these statuses in one list, without groups. */
  readonly statuses = input<readonly Status[]>();

  private readonly store = inject(Store);
  private readonly facility = inject(CurrentFacility);
  private readonly records = this.store.selectSignal(entitySelectors('facilityUsers').selectEntities);

  protected readonly options = computed(() => {
    const here = this.facility.record()?.id;
    const statuses = this.statuses();
    const all = this.facility.staff().map(({ id, name }): Colleague => {
      // Expects a record in the store for every id in `staff`, since the status is read from it
      // right away.
      const person = this.records()[id]!;
      const group = statuses ? '' : groups[person.employmentStatus];
      const isStaff = person.userTypeId !== 'documentParticipant';
      const isMeant = isStaff && (statuses ? statuses.includes(person.employmentStatus) : !!group);
      // People who are not offered are marked instead of left out, so that the select can still
      // name a chosen one: someone now at another facility is `unlisted` but keeps a name.
      return { id, name, group, person, unlisted: !isMeant || person.facilityId !== here };
    });
    // "Active" before "Inactive", whatever the names
    return all.toSorted(({ group: a = '' }, { group: b = '' }) => a.localeCompare(b));
  });

  protected load() {
    // Asks for the same statuses that `options` lets through, so a status added to `groups` is
    // loaded as well.
    const $in = this.statuses() ?? Object.keys(groups);
    this.store.dispatch(loadFacilityUsersForSelect({ params: { query: { employmentStatus: { $in } } } }));
  }
}
