/*
 * Backs the page that lists residents, with a count above the list, warnings beside the names and
 * a button to admit someone. The residents come from the store as view models, and an injected
 * filter decides which of them count. The same filter supplies the status named in the heading, so
 * number and wording agree. Admitting checks the capacity of the facility before it opens the form
 * for a new resident.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { lookupValue } from '../../../core/lookups/lookups';
import { loader } from '../../../data/loading/loader';
import { CurrentFacility } from '../../../store/session/current-facility';
import { ResidentsListPageActions, ResidentsSelectors, ResidentVM } from '../../../store/residents/residents';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { ResidentsFilter } from '../../../ui/filters/residents-filter';
import { VrmResidentsFilterButton } from '../../../ui/filters/residents-filter-button';
import { VrmAddButton } from '../../../ui/lists/add-button';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import { VrmSearch } from '../../../ui/lists/search';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmPillComponent } from '../../../ui/states/pill';

/** The facility's residents, optionally with former ones. */
@Component({
  selector: 'vrm-residents-list-page',
  imports: [
    PersonNamePipe,
    VrmAddButton,
    VrmAvatarComponent,
    VrmGeneralListItemComponent,
    VrmItem,
    VrmList,
    VrmPage,
    VrmPillComponent,
    VrmPlaceholder,
    VrmResidentsFilterButton,
    VrmSearch,
  ],
  host: { class: 'ion-page' },
  templateUrl: './residents-list.page.html',
  styles: `
    .tools {
      margin: 0;
    }
    /* as high while the residents are loading */
    p {
      min-height: calc(1lh + var(--vrm-5));
      padding: var(--vrm-3) 0 var(--vrm-2);
    }
  `,
})
export default class ResidentsListPage {
  private readonly facility = inject(CurrentFacility).record;
  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  private readonly active = this.store.selectSignal(ResidentsSelectors.selectActive);
  protected readonly filter = inject(ResidentsFilter);
  protected readonly residents = this.store.selectSignal(ResidentsSelectors.selectResidentVMList);

  protected readonly loader = loader('residents', () => ResidentsListPageActions.loadResidents());
  protected readonly typed = signal('');

  /** "9 active residents" */
  protected readonly count = computed(() => {
    // `passes()` is called once and returns the test that is applied to each resident. The typed
    // search text is not read here.
    const count = this.residents().filter(this.filter.passes()).length;
    return `${count} ${this.whom(count)}`;
  });

  /** "active residents" */
  protected whom(count = 2) {
    // With no status chosen, the lookup gets null and the missing word is filtered out below.
    // Example: the status active with a count of 1 gives "active resident", and no status with 3
    // gives "residents".
    const status = lookupValue('residentStatuses', this.filter.filters().status || null)?.toLowerCase();
    return [status, count === 1 ? 'resident' : 'residents'].filter(Boolean).join(' ');
  }

  /** What caregivers should know before they enter the room. */
  protected pillsOf({ dnrStatus, onHospice, isAmbulatory }: ResidentVM) {
    const status = lookupValue('dnrStatuses', dnrStatus, 'status');
    // The order is fixed: resuscitation status, hospice, mobility. Someone with the status dnr who
    // is on hospice and can't walk gets all three, the first in the danger color. Other
    // resuscitation statuses are plain. A missing `isAmbulatory` counts like false and shows the
    // warning.
    return [
      ...(status ? [{ text: status, color: dnrStatus === 'dnr' ? 'danger' : 'plain' } as const] : []),
      ...(onHospice ? [{ text: 'HOSPICE', color: 'primary' } as const] : []),
      ...(isAmbulatory ? [] : [{ text: 'NON AMBULATORY', color: 'warning' } as const]),
    ];
  }

  /**
   * Opens the form without inputs, which makes it create a resident, unless the facility is full.
   */
  protected async admit() {
    const capacity = this.facility()?.capacity;
    // Compares with the active residents in the store, whatever the filter shows. With a capacity
    // of 6, the sixth active resident closes admission. No limit applies while the facility isn't
    // known or has no capacity set.
    if (capacity && this.active().length >= capacity) {
      const message = 'You have reached the maximum number of residents for this facility.';
      return this.overlay.showAlert(message, 'Facility Capacity Reached');
    }
    await this.overlay.showModal(() => import('../form/resident.form'));
  }
}
