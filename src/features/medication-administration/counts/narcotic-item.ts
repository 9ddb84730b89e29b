/*
 * Shows one package with the status of its count, the differences found, the next step and a menu.
 * Computed signals derive all of this from the item, the current user and the permissions, and
 * some of them also from the facility's clock. The step button, the Resolve buttons and the edit
 * choices of the menu meet in `open`, which passes the package, an action and a count on to
 * `openCount`. Deleting goes through a confirmation and then an action for the store. Nothing is
 * written back to the item here.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { formatRelativeTime } from '../../../core/time/relative-time';
import { NarcoticCountListPageActions } from '../../../store/medications/inventory-pages';
import { InventoryCountVM, InventoryItemVM } from '../../../store/medications/inventory-views';
import { CurrentFacility } from '../../../store/session/current-facility';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { PermissionService } from '../../../store/session/permission.service';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmPillComponent } from '../../../ui/states/pill';
import {
  countStepOf,
  differenceIn,
  LEDGER_WITHHELD,
  mayCorrect,
  OTHERS_RESOLVE,
  SAME_PERSON,
  seesLedger,
} from '../../medications/public/count-steps';
import { InventoryEmptyDateService } from '../../medications/public/empty-date.service';
import { VrmInventoryInfoComponent } from '../../medications/public/inventory-info';
import { CountInputs } from '../../medications/public/count-steps';
import { openCount } from '../../medications/public/open-inventory';
import { countStatusOf } from './count-status';

/**
 * These ids link the menu to its handlers: `options` offers them and `choose` maps each to a
 * function. The `Record` in `choose` makes the compiler demand a handler for an id that is added
 * here.
 */
type Choice = 'editPending' | 'editCompleted' | 'empty' | 'deletePending' | 'deleteCompleted';

/** One package of a narcotic, with the status of its count and the next step. */
@Component({
  selector: 'vrm-narcotic-item',
  imports: [VrmInventoryInfoComponent, VrmMenuButtonComponent, VrmPillComponent],
  template: `
    @let one = item();
    <div class="about">
      <vrm-inventory-info [inventoryItem]="one" [medication]="one.medication" />
      @if (seesLedger()) {
        <vrm-pill [color]="status().color" [format]="false" [icon]="status().icon" [text]="status().text" />
        @for (one of differences(); track one.count.id) {
          <span class="difference">
            <vrm-pill color="danger" [format]="false" [text]="one.text" />
            @if (one.mayExplain) {
              <button
                type="button"
                class="button button-quiet"
                [attr.aria-label]="'Resolve ' + one.text + ': ' + name()"
                (click)="open('resolve', one.count)"
              >
                Resolve
              </button>
            }
          </span>
        }
      } @else {
        <span class="soft">{{ ledgerWithheld }}</span>
      }
      @if (step()?.isMine) {
        <span class="soft">{{ samePerson }}</span>
      }
      @if (step()?.action === 'resolve' && !mayTake()) {
        <span class="soft">{{ othersResolve }}</span>
      }
    </div>
    @if (step(); as step) {
      <button
        type="button"
        class="button button-next"
        [attr.aria-label]="step.label + ' ' + name()"
        [disabled]="step.isMine || !mayTake()"
        (click)="open(step.action, one.pendingCount)"
      >
        {{ step.label }}
      </button>
    } @else if (seesLedger() && one.lastCompletedCount; as last) {
      <vrm-pill icon="check" [color]="last.status === 'resolved' ? 'danger-quiet' : 'success'" [text]="last.status" />
    }
    <vrm-menu-button [label]="'More options for ' + name()" [options]="options()" (optionSelected)="choose($event)" />
  `,
  styles: `
    :host {
      display: grid;
      grid-template: 'about more' 'step step' / 1fr auto;
      gap: var(--vrm-2);
      align-items: center;
      padding: var(--vrm-2) var(--vrm-2) var(--vrm-2) var(--vrm-4);
    }
    .about {
      display: grid;
      grid-area: about;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vrm-1);
    }
    .difference {
      display: flex;
      flex-wrap: wrap;
      gap: var(--vrm-2);
      align-items: center;
    }
    :host > :is(.button, vrm-pill) {
      grid-area: step;
      justify-self: end;
      margin-right: var(--vrm-2);
    }
    vrm-menu-button {
      grid-area: more;
      align-self: start;
    }
    /* the menu of a single package is in line with the name of its drug */
    :host(.single) vrm-menu-button {
      position: absolute;
      top: calc(26px - var(--vrm-target) / 2);
      right: var(--vrm-2);
    }
    @media (min-width: 576px) {
      :host {
        grid-template: 'about step more' / 1fr auto auto;
      }
      :host > :is(.button, vrm-pill) {
        margin: 0;
      }
    }
  `,
})
export class VrmNarcoticItem {
  readonly item = input.required<InventoryItemVM>();
  /** Name of the medication, for screen readers. */
  readonly medicationName = input.required<string>();

  private readonly dates = inject(InventoryEmptyDateService);
  private readonly ft = inject(FacilityTimeService);
  private readonly me = inject(CurrentFacility).me;
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly store = inject(Store);

  protected readonly samePerson = SAME_PERSON;
  protected readonly othersResolve = OTHERS_RESOLVE;
  protected readonly ledgerWithheld = LEDGER_WITHHELD;
  /**
   * The imported function of the same name is called once per component. What it returns is called
   * again in the template and in `step`, so the answer can change later.
   */
  protected readonly seesLedger = seesLedger();
  /**
   * Selects a function rather than a name, hence the double call in `name`: the first reads the
   * signal, the second looks up the resident.
   */
  private readonly nameOf = this.store.selectSignal(ResidentsSelectors.selectNameOf);
  /**
   * The visible labels repeat from package to package, so the number and the resident are added to
   * tell the buttons apart, as in "Oxycodone #2 of" followed by the resident's name.
   */
  protected readonly name = computed(() => {
    const { itemNumber, resident } = this.item();
    return `${this.medicationName()} #${itemNumber} of ${this.nameOf()(resident)}`;
  });
  /**
   * Undefined if the user doesn't see the ledger or if no step is due. The template then leaves
   * out the button and, with the ledger visible, shows the status of the last completed count in
   * its place.
   */
  protected readonly step = computed(() => {
    this.ft.minute(); // the next count has to wait for the facility's interval
    return this.seesLedger() ? countStepOf(this.item(), this.me()) : undefined;
  });
  /**
   * Without a step the list of permissions is empty. That result is not used, since the template
   * asks for it only when there is a step.
   */
  protected readonly mayTake = computed(() => this.permissions.hasPermission(this.step()?.permission ?? []));
  private readonly since = (moment: string) => formatRelativeTime(moment, { days: 7 }, { ft: this.ft });
  protected readonly status = computed(() => {
    // The status contains a relative time, which ages while the item stays the same. Reading the
    // minute makes the signal compute it again.
    this.ft.minute();
    return countStatusOf(this.item(), this.since);
  });

  /** What the latest count has found less or more than it should, and earlier ones that nobody has explained yet. */
  protected readonly differences = computed(() => {
    const item = this.item();
    const { pendingCount, lastCompletedCount, unexplainedCounts } = item;
    // The same precedence as in `countStatusOf`, so that the difference without a time belongs to
    // the count that the status pill describes.
    const latest = pendingCount ?? lastCompletedCount;
    // The latest count can also be among the unexplained ones. The `Set` keeps it once, which the
    // template needs because it tracks by the count's id. It compares objects, not ids, as do
    // `includes` and `===` below. With unexplained counts A and B, and B the latest, the result is
    // A with its time and then B without.
    return [...new Set([...unexplainedCounts, ...(latest ? [latest] : [])])].flatMap((count) => {
      const difference = differenceIn(item, count);
      // Being the latest is not enough for a Resolve button: the count must be among the
      // unexplained ones, and the user needs the permission to resolve.
      const mayExplain =
        unexplainedCounts.includes(count) && this.permissions.hasPermission('medication.narcotic.resolve');
      const text = count === latest ? difference : `${this.since(count.completedAt!)}: ${difference}`;
      // An empty array makes `flatMap` skip the count, so one without a difference gets no pill.
      return difference ? [{ count, text, mayExplain }] : [];
    });
  });

  protected readonly options = computed((): MenuOption<Choice>[] => {
    const { emptyOn, pendingCount, lastCompletedCount } = this.item();
    const edit = { icon: 'pencil', permission: 'medication.narcotic.update' } as const;
    const remove = { icon: 'delete', danger: true, permission: 'medication.narcotic.delete' } as const;
    const noPending = { disabled: !pendingCount };
    // Editing a pending count depends on the user as well as on the count, while discarding it
    // further down only needs a count to exist, besides the permission.
    const notMine = { disabled: !mayCorrect(pendingCount, this.me()) };
    const noCompleted = { disabled: !lastCompletedCount };
    // The order within an entry matters. For the last completed count, `permission` follows the
    // spread of `edit` and so replaces the update permission with the one to resolve. Placed
    // before the spread, it would be overwritten.
    return [
      { id: 'editPending', label: 'Edit Current Count', ...edit, ...notMine },
      {
        id: 'editCompleted',
        label: 'Edit Last Completed Count',
        ...edit,
        ...noCompleted,
        permission: 'medication.narcotic.resolve',
      },
      {
        id: 'empty',
        label: 'Mark Inventory Empty',
        icon: 'numeric-0-box-outline',
        permission: 'medication.inventory.update',
        disabled: !!emptyOn,
      },
      { id: 'deletePending', label: 'Discard Pending Count', ...remove, ...noPending },
      { id: 'deleteCompleted', label: 'Delete Last Completed Count', ...remove, ...noCompleted },
    ];
  });

  protected choose(choice: Choice) {
    const item = this.item();
    const { pendingCount, lastCompletedCount } = item;
    // The entries are functions, so building the record runs none of them. Only the chosen one is
    // called.
    const does: Record<Choice, () => unknown> = {
      editPending: () => this.open('update', pendingCount),
      editCompleted: () => this.open('update', lastCompletedCount),
      empty: () => this.dates.markEmpty(item, NarcoticCountListPageActions.markInventoryEmpty),
      // The `!` relies on `options`, which disables this choice without a pending count. The same
      // holds for the last completed count below. `delete` reads the id at once and would throw
      // without a count.
      deletePending: () =>
        this.delete(
          pendingCount!,
          'Delete Pending Count?',
          'The pending count (i.e. a count with no witness or resolution) will be deleted.',
        ),
      deleteCompleted: () =>
        this.delete(lastCompletedCount!, 'Delete Completed Count?', 'The last completed count will be deleted.'),
    };
    return does[choice]();
  }

  /**
   * The step button passes the pending count, whatever the action. If there is none, `openCount`
   * gets the package and the action without a count.
   */
  protected open(action: CountInputs['action'], count: InventoryCountVM | undefined) {
    return openCount(this.overlay, { inventoryItem: this.item(), action, count });
  }

  private async delete({ id }: InventoryCountVM, title: string, message: string) {
    // Nothing is dispatched until the user confirms, and declining ends here without a message.
    if (!(await this.overlay.confirm(message, { title, danger: true }))) return;
    const params = { loading: 'Deleting Count...', toast: 'Count Deleted Successfully' };
    this.store.dispatch(NarcoticCountListPageActions.deleteMedicationInventoryItemCount({ id, params }));
  }
}
