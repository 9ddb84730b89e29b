/*
 * Lets the user choose residents from the store through a search box, a switch for inactive
 * residents and a group of checkboxes or radio buttons. The typed text and the switch are signals
 * that `filter` combines into a test for one resident. The group gets the whole list and that test
 * separately, and reports changes back into `value`. The picker therefore never changes the
 * selection itself when the search changes.
 */
import {
  booleanAttribute,
  Component,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  model,
  signal,
} from '@angular/core';
import { Store } from '@ngrx/store';
import { fullName } from '../../core/helpers/person-names';
import { logger } from '../../core/logging/logger';
import { textFinder } from '../../core/matcher/contains-text';
import type { Resident } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { VrmSkeleton } from '../components/skeleton';
import { VrmCheckboxGroupControl } from '../controls/checkbox-group';
import { Control } from '../controls/control';
import { VrmRadioGroupControl } from '../controls/radio-group';
import { VrmToggleItemComponent } from '../controls/toggle-item';
import { VrmSearch } from '../lists/search';
import { LookupPipe } from '../pipes/lookup-pipes';
import { PersonNamePipe } from '../pipes/text-pipes';
import { VrmAvatarComponent } from './avatar';
import { VrmBirthdayRoomLabelComponent } from './resident-avatar';

/**
 * Selects one resident from the store, or several with `multiple`. A search never deselects anyone: selected residents
 * stay in the list, at the top.
 */
@Component({
  selector: 'vrm-resident-picker',
  imports: [
    LookupPipe,
    PersonNamePipe,
    VrmAvatarComponent,
    VrmBirthdayRoomLabelComponent,
    VrmCheckboxGroupControl,
    VrmRadioGroupControl,
    VrmSearch,
    VrmSkeleton,
    VrmToggleItemComponent,
  ],
  template: `
    <h3>{{ multiple() ? 'Select one or more residents' : 'Select a resident' }}</h3>
    <vrm-search placeholder="Search residents" [(value)]="typed" />
    <vrm-toggle-item button [(checked)]="showInactive">Show inactive residents</vrm-toggle-item>
    @if (loading()) {
      <vrm-skeleton [rows]="4" />
    } @else if (multiple()) {
      <vrm-checkbox-group
        [disabled]="disabled()"
        [filter]="filter()"
        [list]="residents()"
        [value]="$any(value() ?? [])"
        (valueChange)="value.set($event)"
      >
        <ng-template #start let-resident><vrm-avatar type="resident" [of]="resident" /></ng-template>
        <ng-template #label let-resident>
          <b translate="no">{{ resident | personName }}</b>
          <vrm-birthday-room-label class="soft" [resident]="resident" />
          <span [class]="resident.statusId === 'active' ? 'active' : 'danger'">{{
            resident.statusId | lookup: 'residentStatuses'
          }}</span>
        </ng-template>
      </vrm-checkbox-group>
    } @else {
      <vrm-radio-group
        [disabled]="disabled()"
        [filter]="filter()"
        [list]="residents()"
        [restrictToFiltered]="false"
        [value]="value()"
        (valueChange)="value.set($event)"
      >
        <ng-template #start let-resident><vrm-avatar type="resident" [of]="resident" /></ng-template>
        <ng-template #label let-resident>
          <b translate="no">{{ resident | personName }}</b>
          <vrm-birthday-room-label class="soft" [resident]="resident" />
        </ng-template>
      </vrm-radio-group>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vrm-2);
    }
    h3 {
      font: var(--vrm-label);
    }
    vrm-toggle-item {
      padding: 0;
    }
    .active {
      color: var(--vrm-given-ink);
    }
  `,
})
export class VrmResidentPickerControl extends Control<string | readonly string[] | null> {
  /**
   * An array of ids with `multiple`, otherwise a single id. Null means that nothing is selected;
   * the checkboxes then get an empty array.
   */
  readonly value = model<string | readonly string[] | null>(null);
  readonly multiple = input(false, { transform: booleanAttribute });

  private readonly store = inject(Store);
  private readonly slice = entitySelectors('residents');
  /**
   * The unfiltered list. Selected residents who don't match the search can stay visible only
   * because the group still receives them.
   */
  protected readonly residents = this.store.selectSignal(this.slice.selectAll);
  /** Once they are there, they stay while they are loaded again: somebody may be choosing. */
  protected readonly loading = linkedSignal<boolean, boolean>({
    source: this.store.selectSignal(this.slice.selectLoading),
    // There is no earlier value on the first run, so the store's flag counts as it is. Once the
    // result is false it stays false: flags of true, false, true give true, false, false.
    // Otherwise a reload would replace the list with the skeleton.
    computation: (isLoading, before) => isLoading && before?.value !== false,
  });
  protected readonly typed = signal('');
  protected readonly showInactive = signal(false);

  /**
   * Both signals are read here and not in the returned function, so this depends on them and gives
   * the group a new function after each change. The test ignores the selection: for a selected
   * resident outside the search it returns false, and keeping that one listed is left to the
   * group.
   */
  protected readonly filter = computed(() => {
    const [isNamed, showInactive] = [textFinder(this.typed()), this.showInactive()];
    return (resident: Resident) =>
      (showInactive || resident.statusId === 'active') && isNamed(fullName(resident, 'full'));
  });

  constructor() {
    super();
    // Runs again when either the value or `multiple` changes. Null passes in both modes, but an
    // empty array counts as an array: `[]` is accepted with `multiple` and reported without it,
    // just as `'1'` is reported with it.
    effect(() => {
      const value = this.value();
      logger.assert(
        !value || Array.isArray(value) === this.multiple(),
        `The value for resident picker should ${this.multiple() ? '' : 'not '}be an array when the multiple input is ${this.multiple()}`,
      );
    });
  }
}
