/*
 * Lists packages that have expired or soon will, grouped by resident, with `kind` choosing between
 * the two variants. The loader sends the query of that kind, while the rows are computed from the
 * store, so the date rule is applied once more on the client. From the store, packages pass
 * through `old`, which filters by date, and then `groups`, which keeps active residents and sorts
 * them by name. The menu of a row either marks its package as empty or opens the destruction of
 * it.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { shownName } from '../../../core/doses/texts';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { formatDateTime } from '../../../core/time/formats';
import { completeNews } from '../../../data/loading/complete-news';
import { loader } from '../../../data/loading/loader';
import { ExpiredInventoryItemsPageActions as events } from '../../../store/medications/inventory-pages';
import { InventoryItemVM, inventoryItemVMSelectors, ledgerOfPackage } from '../../../store/medications/inventory-views';
import { attention, AttentionTimes } from '../../../store/overview/attention';
import { groupBy } from '../../../store/shared/selector-helpers';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmGroupedListComponent, VrmGroupItem } from '../../../ui/lists/grouped-list';
import type { MenuOption } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmResidentAvatarComponent } from '../../../ui/people/resident-avatar';
import { textFormatters } from '../../../ui/pipes/formatters';
import { RoomPipe } from '../../../ui/pipes/store-pipes';
import { PluralizePipe } from '../../../ui/pipes/text-pipes';
import { VrmPillComponent } from '../../../ui/states/pill';
import { InventoryEmptyDateService } from '../../medications/public/empty-date.service';
import { VrmInventoryInfoComponent } from '../../medications/public/inventory-info';
import { openDestruction } from '../../medications/public/open-inventory';
import { attentionTimes } from '../attention-times';

/**
 * Holds what differs between the two lists. `query` selects on the server and `includes` on the
 * client, so they have to be changed together: a package that only one of them accepts would be
 * loaded but not shown, or shown only if something else had loaded it.
 */
const KINDS = {
  expired: {
    title: 'Expired Medication Inventory Items',
    text: 'Expired on',
    color: 'danger',
    none: 'No expired medications',
    query: attention.expiredItems,
    event: events.loadExpiredInventoryItems,
    // Dates are compared as text, which follows time only while the date and the limits are
    // written in the same format and zone.
    includes: (date: string, { now }: AttentionTimes) => date <= now,
  },
  expiring: {
    title: 'Expiring Medication Inventory Items',
    text: 'Expiring on',
    color: 'warning',
    none: 'No medications expire within a week',
    query: attention.expiringItems,
    event: events.loadExpiringInventoryItems,
    // Both ends count, so a package that expires exactly at `now` meets the rule of either list.
    includes: (date: string, { now, nextWeek }: AttentionTimes) => date >= now && date <= nextWeek,
  },
} as const;

type Choice = 'empty' | 'destroy';
/**
 * The ids come back in `choose`, which takes whatever isn't "empty" for a destruction, so a third
 * option needs a branch of its own there.
 */
const OPTIONS: readonly MenuOption<Choice>[] = [
  { id: 'empty', label: 'Mark as empty', icon: 'numeric-0-box-outline', permission: 'medication.inventory.update' },
  {
    id: 'destroy',
    label: 'Add to Destruction',
    icon: 'pill-x',
    permission: 'medication.destructions.create',
    featureFlag: 'medication-destruction',
  },
];

/** Packages that have expired, or will within a week, by resident. */
@Component({
  selector: 'vrm-old-stock-page',
  imports: [
    PluralizePipe,
    RoomPipe,
    VrmGeneralListItemComponent,
    VrmGroupedListComponent,
    VrmGroupItem,
    VrmInventoryInfoComponent,
    VrmPage,
    VrmPillComponent,
    VrmPlaceholder,
    VrmResidentAvatarComponent,
  ],
  host: { class: 'ion-page' },
  template: `
    <vrm-page back="/dashboard/overview" [title]="texts().title" (refreshed)="loader.refresh($event)">
      <div class="column">
        <vrm-grouped-list type="accordion" [loader]="loader">
          <ng-template #header let-group>
            <vrm-resident-avatar [resident]="group.resident">
              {{ group.resident.roomId ? 'Room ' + (group.resident.roomId | room) : 'No Room' }} ·
              {{ group.items.length | pluralize: 'Item' }}
            </vrm-resident-avatar>
          </ng-template>
          <vrm-general-list-item
            *vrmGroupItem="let item of groups()"
            [link]="linkOf(item)"
            [menuOptions]="options"
            isName
            [title]="nameOfItem(item)"
            (menuOptionSelected)="choose($event, item)"
          >
            <vrm-pill [color]="texts().color" [format]="false" [text]="dateTextOf(item)" />
            <vrm-inventory-info [inventoryItem]="item" [medication]="item.medication" />
          </vrm-general-list-item>
          <vrm-placeholder icon="pill" [title]="texts().none" />
        </vrm-grouped-list>
      </div>
    </vrm-page>
  `,
})
export default class VrmOldStockPage {
  /**
   * Angular throws if a required input is read before it is set, so the fields below read it only
   * inside functions, not while the class is being built.
   */
  readonly kind = input.required<keyof typeof KINDS>();

  private readonly dates = inject(InventoryEmptyDateService);
  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  private readonly items = this.store.selectSignal(inventoryItemVMSelectors.selectNonEmptyItems);
  private readonly times = attentionTimes();

  protected readonly options = OPTIONS;
  protected readonly texts = computed(() => KINDS[this.kind()]);
  /**
   * The query of the kind is spread first, so `$limit` and `$eager` replace fields of the same
   * name in it as a whole. The resident is asked for through the medication, because the rows are
   * grouped by resident.
   */
  protected readonly loader = loader('medications', () => {
    const { event, query } = this.texts();
    const $eager = { ...ledgerOfPackage, medication: { resident: true } };
    return event({ params: { query: { ...query(this.times.loaded()), $limit: 200, $eager } } });
  });
  /**
   * A package without an expiry date is in neither list. Residents aren't looked at yet, because
   * the constructor needs the packages that have none.
   */
  private readonly old = computed(() => {
    const times = this.times.now();
    return this.items().filter(({ expireDate }) => expireDate && this.texts().includes(expireDate, times));
  });
  /**
   * Packages without a resident, or with one who isn't active, are dropped first, which is what
   * lets the code after it use `resident!`. Grouping goes by id, so two residents of the same name
   * keep separate groups.
   */
  protected readonly groups = computed(() => {
    const shown = this.old().filter(({ resident }) => resident?.statusId === 'active');
    return Object.values(groupBy(shown, ({ resident }) => resident!.id))
      .map((items = []) => {
        // A group comes into being with its first item, and its items share one resident, so the
        // first can speak for them all.
        const resident = items[0]!.resident!;
        return { id: resident.id, name: textFormatters.fullName(resident), resident, items };
      })
      .sort((a, b) => a.name.localeCompare(b.name));
  });

  constructor() {
    // Passes on the packages that `groups` hides for want of a resident. Those of a known but
    // inactive resident aren't among them, as nothing is missing there.
    completeNews(this.loader, () => this.old().filter(({ resident }) => !resident));
  }

  protected nameOfItem({ medication }: InventoryItemVM) {
    return shownName(medication, 'Medication');
  }

  protected dateTextOf({ expireDate }: InventoryItemVM) {
    // Converted to the facility's time before formatting, since near midnight the same moment can
    // fall on another day elsewhere.
    return `${this.texts().text} ${formatDateTime(this.ft.convertDateTime(expireDate), 'DATE_MED')}`;
  }

  /**
   * Only for items out of `groups`, where the resident is known to be there. The segments have to
   * match the child route in `overview.routes.ts`.
   */
  protected linkOf({ id, medicationBatchId, resident }: InventoryItemVM) {
    const page = `/dashboard/overview/${this.kind()}-inventory-items`;
    return [page, 'residents', resident!.id, 'medications', medicationBatchId, 'inventory-items', id];
  }

  protected choose(choice: Choice, item: InventoryItemVM) {
    if (choice === 'empty') return this.dates.markEmpty(item, events.markInventoryEmpty);
    // Nothing opens for a package without its medication. The destruction takes a list, so the one
    // package goes in as a list of one.
    return item.medication && openDestruction(this.overlay, { medication: item.medication, inventoryItems: [item] });
  }
}
