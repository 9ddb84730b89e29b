import { Component, computed, inject, input, model } from '@angular/core';
import { Store } from '@ngrx/store';
import { LookupId } from '../../core/lookups/lookups';
import { entitySelectors } from '../../data/entities/slice';
import { CurrentFacility } from '../../store/organisation/current-facility';
import { loadFacilityUsersForSelect } from '../../store/organisation/staff';
import { Control } from './control';
import { Option } from './option';
import { VrmSelect } from './select';

type Status = LookupId<'employmentStatuses'>;
const groups: Partial<Record<Status, string>> = {
  active: 'Active',
  terminated: 'Inactive',
  quit: 'Inactive',
  leave: 'Inactive',
};

/** A member of staff. Whoever was chosen stays in sight, also after leaving the facility. */
@Component({
  selector: 'vrm-facility-user-select',
  imports: [VrmSelect],
  template: `
    <vrm-select
      empty="Loading …"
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
      <ng-template #option let-person>
        @if (person.id) {
          <span class="portrait" aria-hidden="true">{{ initialsOf(person.name) }}</span>
        }
        <span class="name">{{ person.name }}</span>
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
    .portrait {
      width: 32px;
      height: 32px;
    }
  `,
})
export class VrmFacilityUserSelectComponent extends Control<string | null> {
  readonly value = model<string | null>(null);
  /** Offers people with these statuses in one list, without groups. */
  readonly statuses = input<readonly Status[]>();

  private readonly store = inject(Store);
  private readonly staff = inject(CurrentFacility).staff;
  private readonly records = this.store.selectSignal(entitySelectors('facilityUsers').selectEntities);

  protected readonly options = computed(() =>
    this.staff().map(({ id, name }): Option<string> => {
      const status = this.records()[id]!.employmentStatus,
        statuses = this.statuses();
      if (statuses) return { id, name, unlisted: !statuses.includes(status) };
      return { id, name, group: groups[status], unlisted: !groups[status] };
    }),
  );

  protected load() {
    const $in = this.statuses() ?? Object.keys(groups);
    this.store.dispatch(loadFacilityUsersForSelect({ params: { query: { employmentStatus: { $in } } } }));
  }

  protected initialsOf(name: string) {
    const words = name.split(' ');
    return words[0]!.charAt(0) + (words.length > 1 ? words.at(-1)!.charAt(0) : '');
  }
}
