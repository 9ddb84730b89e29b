/*
 * Lists one package's counts as rows with status, times and a menu, and offers a button for the
 * next counting step. The item input feeds computed signals that sort the counts, decide whether
 * counting applies and work out the step, so the card follows the item when it changes. The step
 * button and the row choices 'edit' and 'resolve' open a form through openCount, while 'delete'
 * asks for confirmation and then dispatches to the store. What depends on the ledger, such as the
 * difference pill and the step button, is held back from users for whom seesLedger is false.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { isUnexplained } from '../../../core/doses/package-ledger';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { WithheldRecords } from '../../../data/loading/withheld';
import { InventoryItemDetailPageActions } from '../../../store/medications/inventory-pages';
import { InventoryCountVM, InventoryItemVM } from '../../../store/medications/inventory-views';
import { CurrentFacility } from '../../../store/session/current-facility';
import { staffName } from '../../../core/helpers/person-names';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmInfoCardComponent } from '../../../ui/cards/info-card';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { MenuOption } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { PillColor, VrmPillComponent } from '../../../ui/states/pill';
import { CountInputs } from '../public/count-steps';
import { openCount } from '../public/open-inventory';
import { countedText } from '../public/counted';
import {
  countStepOf,
  differenceIn,
  isCounted,
  isPending,
  LEDGER_WITHHELD,
  mayCorrect,
  OTHERS_RESOLVE,
  SAME_PERSON,
  seesLedger,
} from '../public/count-steps';

/**
 * The satisfies clause makes the compiler demand a colour for each status, so a new status fails
 * to build until it gets one here, while as const keeps the literal colour names.
 */
const COLORS = {
  counted: 'warning',
  discrepancy: 'danger',
  completed: 'success',
  resolved: 'plain',
} as const satisfies Record<InventoryCountVM['status'], PillColor>;

/**
 * Ids of the row menu's entries, as optionsOf emits them and choose receives them. They differ
 * from the form's action names: 'edit' becomes 'update' on the way.
 */
type Choice = 'edit' | 'delete' | 'resolve';

/** The counts of one package, newest first, with the next step of the current one. */
@Component({
  selector: 'vrm-counts-card',
  imports: [
    FacilityDateTimePipe,
    VrmCalloutComponent,
    VrmGeneralListItemComponent,
    VrmInfoCardComponent,
    VrmPillComponent,
  ],
  template: `
    <vrm-info-card title="Counts">
      @if (step(); as step) {
        <button
          info-card-button
          type="button"
          class="button button-main"
          [disabled]="step.isMine"
          (click)="take(step.action)"
        >
          {{ step.label }}
        </button>
      }
      @if (step()?.isMine) {
        <p class="soft">{{ samePerson }}</p>
      }
      @if (item().pendingCount?.status === 'discrepancy' && isCounted() && !mayResolve()) {
        <p class="soft">{{ othersResolve }}</p>
      }
      @if (isCounted() && !seesLedger()) {
        <p class="soft">{{ ledgerWithheld }}</p>
      }
      @for (count of counts(); track count.id) {
        <vrm-general-list-item
          [menuOptions]="optionsOf(count)"
          [title]="quantityOf(count)"
          [subtitle]="count.counter ? staffName(count.counter) : ''"
          (menuOptionSelected)="choose($event, count)"
        >
          <vrm-pill [color]="colors[count.status]" [text]="count.status" />
          @if (seesLedger() && differenceIn(item(), count); as difference) {
            <vrm-pill color="danger" [format]="false" [text]="difference" />
          }
          <p class="soft">{{ count.countedAt | facilityDateTime: 'TIMESTAMP' }}</p>
          @if (count.witnessedAt) {
            <p class="soft">
              Witnessed by {{ count.witness ? staffName(count.witness) : 'somebody' }},
              {{ count.witnessedAt | facilityDateTime: 'TIMESTAMP' }}
            </p>
          }
          @if (count.editor; as editor) {
            <p class="soft">Edited by {{ staffName(editor) }}</p>
          }
        </vrm-general-list-item>
      } @empty {
        @if (withheld.has('medicationInventoryItemCounts')) {
          <vrm-callout icon="lock">You don't have permission to view these records</vrm-callout>
        } @else {
          <vrm-callout>This inventory item has never been counted</vrm-callout>
        }
      }
    </vrm-info-card>
  `,
  styles: `
    :host {
      display: block;
      margin-top: var(--vrm-4);
    }
    vrm-general-list-item {
      border-top: 1px solid var(--vrm-edge);
    }
    p:not(vrm-general-list-item p) {
      padding: 0 var(--vrm-4) var(--vrm-3);
    }
  `,
})
export class VrmCountsCard {
  readonly item = input.required<InventoryItemVM>();

  private readonly ft = inject(FacilityTimeService);
  private readonly me = inject(CurrentFacility).me;
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly settings = inject(CurrentFacility).settings;
  private readonly store = inject(Store);

  protected readonly colors = COLORS;
  protected readonly differenceIn = differenceIn;
  protected readonly staffName = staffName;
  protected readonly samePerson = SAME_PERSON;
  protected readonly othersResolve = OTHERS_RESOLVE;
  protected readonly mayResolve = () => this.permissions.hasPermission('medication.narcotic.resolve');
  protected readonly ledgerWithheld = LEDGER_WITHHELD;
  /**
   * The imported function runs once, during construction, and returns something callable. The
   * template and step call that result again whenever they need the current answer.
   */
  protected readonly seesLedger = seesLedger();
  protected readonly withheld = inject(WithheldRecords);
  /** A completed count is evidence: changing it takes the permission to resolve discrepancies. */
  protected optionsOf(count: InventoryCountVM): readonly MenuOption<Choice>[] {
    const permission = isPending(count) ? 'medication.narcotic.update' : 'medication.narcotic.resolve';
    // 'Resolve' is left out unless the count is unexplained, whereas 'Edit Count' stays in the
    // list and is marked disabled when mayCorrect refuses the current user. Deleting has a
    // permission of its own, the same for pending and completed counts.
    return [
      ...(isUnexplained(count)
        ? [{ id: 'resolve', label: 'Resolve', icon: 'check', permission: 'medication.narcotic.resolve' } as const]
        : []),
      { id: 'edit', label: 'Edit Count', icon: 'pencil', permission, disabled: !mayCorrect(count, this.me()) },
      { id: 'delete', label: 'Delete', icon: 'delete', danger: true, permission: 'medication.narcotic.delete' },
    ];
  }
  /**
   * Uses toSorted because the array belongs to the input and sorting it in place would change the
   * owner's data. Subtracting a from b puts later moments first: with counts from 3 May and 5 May
   * the result is positive for the later b, so 5 May leads. Counts with the same time keep their
   * given order.
   */
  protected readonly counts = computed(() =>
    this.item().counts.toSorted((a, b) => Date.parse(b.countedAt) - Date.parse(a.countedAt)),
  );

  /**
   * Needs both the facility's setting and the item itself to say yes, and a missing setting counts
   * as no. Inside the callback the bare isCounted is the imported function, not this signal.
   */
  protected readonly isCounted = computed(
    () => !!this.settings()['general.medication.inventoryCount']?.value && isCounted(this.item()),
  );
  /**
   * Undefined removes the button from the card. That happens when there is no step, when counting
   * doesn't apply, when the ledger is withheld, or when the user lacks the permission the step
   * names.
   */
  protected readonly step = computed(() => {
    // The value is thrown away on purpose: reading it makes the computed signal depend on it.
    // Without this read the cached step would stay until the item, the user or another dependency
    // changed.
    this.ft.minute(); // the facility's interval between counts passes while the page is open
    const step = countStepOf(this.item(), this.me());
    if (!this.isCounted() || !this.seesLedger()) return undefined;
    return step && this.permissions.hasPermission(step.permission) ? step : undefined;
  });

  /** The final quantity. Unknown until the count is complete. */
  protected quantityOf({ finalCount }: InventoryCountVM) {
    // Compares with null strictly so that a final count of 0, an empty package, is shown as a
    // quantity and not as unwitnessed.
    return finalCount === null ? 'Not yet witnessed' : countedText(this.item(), finalCount);
  }

  /**
   * Starts the step the button offers. The form gets the pending count along with the item, both
   * taken from a single read so that they belong together.
   */
  protected take(action: CountInputs['action']) {
    const inventoryItem = this.item();
    return openCount(this.overlay, { inventoryItem, action, count: inventoryItem.pendingCount });
  }

  protected choose(choice: Choice, count: InventoryCountVM) {
    if (choice === 'delete') return this.delete(count);
    // Only 'edit' needs translating; 'resolve' is already the name of the form's action, and
    // 'delete' has returned before this line.
    const action = choice === 'edit' ? 'update' : choice;
    return openCount(this.overlay, { inventoryItem: this.item(), action, count });
  }

  private async delete(count: InventoryCountVM) {
    const { id } = count;
    const title = isPending(count) ? 'Delete current count?' : 'Delete completed count?';
    const message = isPending(count)
      ? 'The current count, which has not been completed, will be deleted.'
      : 'The last completed count will be deleted.';
    // Declining ends here with nothing dispatched, so the count stays as it is. Title and message
    // were chosen by whether the count is still pending.
    if (!(await this.overlay.confirm(message, { title, danger: true }))) return;
    const params = { loading: 'Deleting Count...', toast: 'Count Deleted Successfully' };
    this.store.dispatch(InventoryItemDetailPageActions.deleteMedicationInventoryItemCount({ id, params }));
  }
}
