import { Component, computed, inject, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Store } from '@ngrx/store';
import { medicationName } from '../../../core/doses/texts';
import { onNavigationTo } from '../../../data/session/on-navigation-to';
import { NarcoticCountListPageActions } from '../../../store/medications/inventory-pages';
import { inventoryItemVMSelectors } from '../../../store/medications/inventory-views';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmFailed } from '../../../ui/components/placeholder';
import { VrmSkeleton } from '../../../ui/components/skeleton';
import { VrmExpander } from '../../../ui/lists/expander';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { UtcDatePipe } from '../../../ui/pipes/date-pipes';
import { MedIconPipe } from '../../../ui/pipes/medication-pipes';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmMedicationTitle } from '../../medications/public/medication-title';
import { VrmMedicationsArea } from '../dashboard/medications-area';
import { VrmNarcoticItem } from './narcotic-item';
import { narcoticsOf } from './narcotics';

/** All narcotics of the facility, for the two people who count them. */
@Component({
  selector: 'vrm-narcotic-count-list-page',
  imports: [
    MedIconPipe,
    PersonNamePipe,
    RouterLink,
    UtcDatePipe,
    VrmAvatarComponent,
    VrmExpander,
    VrmFailed,
    VrmIcon,
    VrmMedicationsArea,
    VrmMedicationTitle,
    VrmNarcoticItem,
    VrmSkeleton,
  ],
  host: { class: 'ion-page' },
  templateUrl: './narcotic-counts.page.html',
  styleUrls: ['../dashboard/groups.css', './narcotic-counts.page.css'],
})
export class VrmNarcoticCountListPage {
  private readonly store = inject(Store);
  private readonly items = this.store.selectSignal(inventoryItemVMSelectors.selectNonEmptyItems);

  protected readonly state = signal<'loading' | 'here' | 'failed'>('loading');
  protected readonly groups = computed(() => narcoticsOf(this.items()));
  protected readonly nameOf = medicationName;

  constructor() {
    onNavigationTo(['/dashboard/medications/narcotics'], () => this.load());
  }

  protected load() {
    this.state.set('loading');
    const query = {
      isNarcotic: true,
      active: true,
      $eager: {
        resident: true,
        batchInventoryItems: {
          counts: true,
          medicationTaskAmounts: { medicationTask: true },
          prnAmounts: { prn: true },
          medication: true,
        },
      },
      $modifyEager: { batchInventoryItems: { emptyOn: null } },
    };
    this.store.dispatch(
      NarcoticCountListPageActions.getMedications({
        params: {
          query,
          errorMessages: { skip: true },
          onSuccess: () => this.state.set('here'),
          onError: () => this.state.set('failed'),
        },
      }),
    );
  }
}
