/*
 * Asks the questions that come before a package is emptied, deleted or no longer counted, and then
 * dispatches an event supplied by the caller. Emptying passes through the check for open counts,
 * the choice of a date and a comparison with the end date, and a refusal at any of these stops it
 * without a change. Both checks for open counts first load records into the store, then note what
 * the user was not allowed to see, and only then read the package views for reasons to go on
 * counting.
 */
import { inject, Injectable } from '@angular/core';
import { Action, Store } from '@ngrx/store';
import { isCountable } from '../../../core/doses/package-ledger';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { formatDateTime } from '../../../core/time/formats';
import { nestedIn, WithheldRecords } from '../../../data/loading/withheld';
import { MedicationInventoryItem } from '../../../data/entities/records';
import { SelectDatePopoverActions as events } from '../../../store/medications/inventory-pages';
import { InventoryItemVM, inventoryItemVMSelectors, ledgerOfPackage } from '../../../store/medications/inventory-views';
import { WITH_SCHEDULES } from '../../../store/medications/prescriptions';
import { PermissionService } from '../../../store/session/permission.service';
import { sender } from '../../../ui/forms/send';
import { html } from '../../../ui/components/html';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { isCounted, LEFT_UNKNOWN, seesLedger, STAYS_LISTED } from './count-steps';
import { countedText } from './counted';

type Item = Pick<MedicationInventoryItem, 'id' | 'emptyOn' | 'startDate' | 'endDate'>;
/** The page's own event that changes a package. */
type Change = (event: { id: string; changes: Partial<MedicationInventoryItem> }) => Action;

/** What speaks against the end of a package's counts. */
function reasonsToCount(item: InventoryItemVM) {
  // An empty list means that nothing speaks against it. A package with 5 tablets expected and a
  // discrepancy gives two sentences, the quantity first.
  const { expectedQuantity, pendingCount, unexplainedCounts } = item;
  const isOpen = pendingCount?.status === 'discrepancy' || unexplainedCounts.length > 0;
  return [
    ...(expectedQuantity > 0 ? [`${countedText(item, expectedQuantity)} should be left in this package.`] : []),
    ...(isOpen ? ['Its count has an unresolved discrepancy.'] : []),
  ];
}

/** Marks a package as empty or not empty, and updates its end date. */
@Injectable({ providedIn: 'root' })
export class InventoryEmptyDateService {
  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly send = sender();
  private readonly store = inject(Store);
  /**
   * Has to be read again after each request, because an item taken from it earlier would not show
   * what was loaded since.
   */
  private readonly items = this.store.selectSignal(inventoryItemVMSelectors.selectViewModelsById);
  private readonly withheld = inject(WithheldRecords);
  /**
   * `seesLedger` calls `inject`, so it has to run here, while the service is created. The function
   * it returns can be called later.
   */
  private readonly seesLedger = seesLedger();

  async markEmpty({ id, startDate, endDate }: Item, change: Change) {
    if (!(await this.mayLoseCount(id))) return;
    const now = this.ft.createDateTime().toUTC().toISO()!;
    // The popover starts at the end date if that has passed, and otherwise at the present moment.
    // An end date of yesterday is suggested as it is, one of next week is replaced by now.
    const question = {
      title: 'Date Emptied',
      instructions: 'Enter the date that this inventory item became empty',
      initialDate: endDate && Date.parse(endDate) < Date.parse(now) ? endDate : now,
      latest: now,
    };
    const load = () => import('../inventory/select-date.popover');
    const emptyOn = await this.overlay.showPopover<string>(load, question, { cssClass: 'form-popover' });
    if (!emptyOn) return;
    if (endDate && !(await this.isMeant(emptyOn, endDate))) return;
    // a package for next week may be returned today: it was never in use
    const isUsed = !startDate || startDate <= emptyOn;
    // An existing end date is kept, even if it differs from the chosen date. Without one, the
    // chosen date is filled in only for a package that had started: a start on March 17 and a
    // chosen date of March 10 leave it unset. The start is compared as text, which needs both
    // dates in the same ISO format and zone.
    const changes = { emptyOn, isEmpty: true, ...(!endDate && isUsed && { endDate: emptyOn }) };
    this.store.dispatch(change({ id, changes }));
  }

  /** Whether a package may be deleted. What was counted or given from stays, and can be marked as empty instead. */
  async mayDelete(item: Item & { isUsed: boolean }, markEmpty: Change) {
    if (!item.isUsed)
      return this.overlay.confirm('The inventory item will be permanently deleted.', {
        title: 'Delete Inventory Item?',
        danger: true,
      });
    const reason = "This inventory item was counted or given from, so it can't be deleted.";
    const title = 'Not Deleted';
    // Marking as empty is offered only if it would change something and the user may do it.
    // Otherwise an alert just gives the reason.
    const mayMark = !item.emptyOn && this.permissions.hasPermission('medication.inventory.update');
    if (!mayMark) await this.overlay.showAlert(reason, { title });
    else if (await this.overlay.confirm(`${reason} Mark it as empty instead?`, { title }))
      await this.markEmpty(item, markEmpty);
    // The answer stays false even after the package was marked as empty, since its record must
    // remain.
    return false;
  }

  /**
   * An end date that differs from the date emptied is sent back unchanged.
   */
  markNotEmpty({ id, emptyOn, endDate }: Item, change: Change) {
    // also clears the end date that was set when it was marked empty
    this.store.dispatch(change({ id, changes: { emptyOn: null, endDate: emptyOn === endDate ? null : endDate } }));
  }

  /**
   * Asks before narcotics disappear from the counts. Not every page has loaded what was taken from the package, and whether
   * its medication has become a narcotic since it was bought.
   */
  private async mayLoseCount(id: string) {
    const item = this.items()[id];
    if (!item || !isCountable(item)) return true;
    const versions = { query: { batchId: item.medicationBatchId, $eager: WITH_SCHEDULES }, loading: 'Loading...' };
    // Whether the medication is a narcotic decides if the package is counted, so its versions are
    // loaded before `isCounted` is asked. A failed request counts as a no.
    if (!(await this.send((params) => events.getMedicationVersions({ params }), versions))) return false;
    if (!isCounted(this.items()[id]!)) return true;
    // The full ledger is requested only for packages that turned out to be counted.
    const params = { query: { $eager: ledgerOfPackage }, loading: 'Loading doses...' };
    const loaded = await this.send((params) => events.fetchMedicationInventoryItem({ id, params }), params);
    if (!loaded) return false;
    // Must come before `mayStopCounting`, which asks whether any part of the ledger was withheld.
    this.withheld.learn(nestedIn('medicationInventoryItems', ledgerOfPackage, loaded.reply));
    const reasons = reasonsToCount(this.items()[id]!);
    const goOn = { title: 'Not Empty Yet', goOn: 'Mark as Empty' };
    return this.mayStopCounting(reasons, STAYS_LISTED, goOn);
  }

  /** The same for all packages of a medication that is no longer a narcotic. */
  async mayEndCounts(batchId: string) {
    const $eager = { ...WITH_SCHEDULES, batchInventoryItems: ledgerOfPackage };
    const params = { query: { batchId, active: true, $eager }, loading: 'Loading inventory...' };
    const loaded = await this.send((params) => events.getMedicationVersions({ params }), params);
    if (!loaded) return false;
    this.withheld.learn(nestedIn('medications', $eager, loaded.reply));
    const items = Object.values(this.items()).flatMap((item) =>
      item?.medicationBatchId === batchId && !item.emptyOn && isCounted(item) ? [item] : [],
    );
    // The number stands once per package, before its first reason, and packages without reasons
    // drop out.
    const reasons = items.flatMap((item) => {
      const [first, ...others] = reasonsToCount(item);
      return first ? [`#${item.itemNumber}: ${first}`, ...others] : [];
    });
    const goOn = { title: 'Still Counted', goOn: 'Not a Narcotic' };
    return this.mayStopCounting(reasons, 'Only narcotics are counted.', goOn);
  }

  private async mayStopCounting(reasons: readonly string[], rule: string, goOn: { title: string; goOn: string }) {
    const texts = { ...goOn, goBack: 'Go Back' };
    // With records withheld, the expected quantity can't be relied on, so the user is asked even
    // if no reasons were found.
    if (!this.seesLedger()) return this.overlay.mayGoOn(LEFT_UNKNOWN, texts);
    return !reasons.length || this.overlay.mayGoOn([...reasons, rule].join(' '), texts);
  }

  /** Asks for confirmation if the end date differs. */
  private isMeant(emptyOn: string, endDate: string) {
    // Compared as formatted dates, so two different times on the same day raise no question.
    const [chosen, end] = [emptyOn, endDate].map((date) => formatDateTime(this.ft.convertDateTime(date), 'DATE'));
    const message =
      html`<p>
        The selected <b>Date Emptied (${chosen})</b> does not match the inventory item's <b>End Date (${end})</b>.
      </p>` +
      '<p>Although this is allowed, it is not very common, so we wanted to make sure this is what you wanted.</p>' +
      html`<p>Do you want to continue and set the Date Emptied to ${chosen}?</p>`;
    return this.overlay.confirmWhen(chosen !== end, message, { title: 'Change empty date?' });
  }
}
