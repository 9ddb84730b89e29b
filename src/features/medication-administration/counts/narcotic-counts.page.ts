import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Store } from '@ngrx/store';
import { isFinished } from '../../../core/doses/prescribed';
import { shownName } from '../../../core/doses/texts';
import { nowText } from '../../../core/time/clock';
import { completeNews } from '../../../data/loading/complete-news';
import { entitySelectors } from '../../../data/entities/slice';
import { loader } from '../../../data/loading/loader';
import { WithheldRecords } from '../../../data/loading/withheld';
import { PrescriptionsSelectors, WITH_SCHEDULES } from '../../../store/medications/prescriptions';
import { NarcoticCountListPageActions } from '../../../store/medications/inventory-pages';
import { inventoryItemVMSelectors, ledgerOfPackage } from '../../../store/medications/inventory-views';
import { attention } from '../../../store/overview/attention';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmExpander } from '../../../ui/lists/expander';
import { VrmBirthdayRoomLabelComponent, VrmResidentAvatarComponent } from '../../../ui/people/resident-avatar';
import { MedIconPipe } from '../../../ui/pipes/medication-pipes';
import { VrmPillComponent } from '../../../ui/states/pill';
import { VrmMedicationTitle } from '../../medications/public/medication-title';
import { isCounted } from '../../medications/public/count-steps';
import { VrmMedicationsArea } from '../public/medications-area';
import { VrmNarcoticItem } from './narcotic-item';
import { narcoticsOf } from './narcotics';

/** All narcotics of the facility, for the two people who count them. */
@Component({
  selector: 'vrm-narcotic-count-list-page',
  imports: [
    MedIconPipe,
    RouterLink,
    VrmBirthdayRoomLabelComponent,
    VrmExpander,
    VrmIcon,
    VrmLoadState,
    VrmMedicationsArea,
    VrmMedicationTitle,
    VrmNarcoticItem,
    VrmPillComponent,
    VrmResidentAvatarComponent,
  ],
  host: { class: 'ion-page' },
  templateUrl: './narcotic-counts.page.html',
  styleUrl: './narcotic-counts.page.css',
})
export default class VrmNarcoticCountListPage {
  private readonly store = inject(Store);
  private readonly packages = this.store.selectSignal(inventoryItemVMSelectors.selectViewModels);
  private readonly items = computed(() => this.packages().filter((item) => !item.emptyOn || isCounted(item)));
  private readonly prescriptions = this.store.selectSignal(PrescriptionsSelectors.selectAll);
  private readonly residents = this.store.selectSignal(entitySelectors('residents').selectEntities);
  private readonly withheld = inject(WithheldRecords);
  /** The same whenever the user comes back: another question would empty the page until its answer is there. */
  private readonly openedAt = nowText();

  protected readonly loader = loader('narcotics', () => {
    // the packages belong to all versions: the newest one brings them
    const newest = {
      active: true,
      $eager: {
        ...WITH_SCHEDULES,
        resident: true,
        batchInventoryItems: { ...ledgerOfPackage, medication: WITH_SCHEDULES },
      },
      $modifyEager: { batchInventoryItems: { emptyOn: null } },
    };
    const isPlanned = { $joinRelation: { schedules: true }, 'schedules.dtstart': { $gt: this.openedAt } };
    const medication = { ...WITH_SCHEDULES, resident: true };
    const $eager = { medicationInventoryItem: { ...ledgerOfPackage, medication } };
    const queries = [
      { ...newest, isNarcotic: true },
      // until then, an earlier version says whether it is a narcotic
      { ...newest, ...isPlanned },
      { active: false, isNarcotic: true, $eager: WITH_SCHEDULES },
    ];
    return [
      ...queries.map((query) => NarcoticCountListPageActions.getMedications({ params: { query } })),
      // also of what is no narcotic any more, or empty
      NarcoticCountListPageActions.getOpenCounts({ params: { query: { ...attention.countDiscrepancies(), $eager } } }),
    ];
  });
  /** Packages that other pages have loaded lack their doses and counts: they would seem full, and never counted. */
  protected readonly groups = computed(() =>
    this.loader.state() === 'ready' ? narcoticsOf(this.items(), this.unstocked()) : [],
  );
  /** Narcotics without a package can't be given. The office has to know that before somebody needs them. */
  private readonly unstocked = computed(() => {
    if (this.withheld.has('medicationInventoryItems')) return [];
    const stocked = new Set(this.items().map((item) => !item.emptyOn && item.medicationBatchId));
    return this.prescriptions()
      .filter((one) => one.version.isNarcotic && !isFinished(one) && !stocked.has(one.version.batchId))
      .map(({ version }) => ({ id: version.id, medication: version, resident: this.residents()[version.residentId] }))
      .filter(({ resident }) => !resident || resident.statusId === 'active');
  });
  protected readonly shownName = shownName;

  constructor() {
    completeNews(this.loader, () => [...this.items(), ...this.unstocked()].filter(({ resident }) => !resident));
  }
}
