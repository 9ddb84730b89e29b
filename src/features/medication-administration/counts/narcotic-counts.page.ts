import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Store } from '@ngrx/store';
import { medicationName } from '../../../core/doses/texts';
import { loader } from '../../../data/loading/loader';
import { NarcoticCountListPageActions } from '../../../store/medications/inventory-pages';
import { inventoryItemVMSelectors } from '../../../store/medications/inventory-views';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLoadState } from '../../../ui/components/load-state';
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
    VrmIcon,
    VrmLoadState,
    VrmMedicationTitle,
    VrmMedicationsArea,
    VrmNarcoticItem,
  ],
  host: { class: 'ion-page' },
  templateUrl: './narcotic-counts.page.html',
  styleUrls: ['../dashboard/groups.css', './narcotic-counts.page.css'],
})
export class VrmNarcoticCountListPage {
  private readonly store = inject(Store);
  private readonly items = this.store.selectSignal(inventoryItemVMSelectors.selectNonEmptyItems);

  protected readonly loader = loader('narcotics', () => {
    const query = {
      isNarcotic: true,
      active: true,
      $eager: {
        resident: true,
        batchInventoryItems: {
          counts: true,
          medicationTaskAmounts: { medicationTask: { mars: true } },
          medicationInventoryMovements: true,
          medicationDestructionItems: true,
          prnAmounts: { prn: true },
          medication: true,
        },
      },
      $modifyEager: { batchInventoryItems: { emptyOn: null } },
    };
    return NarcoticCountListPageActions.getMedications({ params: { query } });
  });
  protected readonly groups = computed(() => narcoticsOf(this.items()));
  protected readonly nameOf = medicationName;
}
