/*
 * Builds the menu of a dose from its current data and carries out what is chosen. An entry that
 * can't be used mostly stays visible but disabled, with the reason below it, while steps already
 * done are hidden. Choices then go to the task manager for steps, the router for details, the
 * overlay for forms and the store for ordering. `choose` doesn't repeat the checks for a script or
 * a package: it relies on `options` having disabled those entries.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { shownName } from '../../../core/doses/texts';
import { AnalyticsService } from '../../../core/outside/analytics.service';
import { ResidentMedicationTasksPageActions as events } from '../../../store/medication-administration/medication-pass';
import { CurrentFacility } from '../../../store/session/current-facility';
import { ImageViewerService } from '../../../ui/components/image-viewer';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { InventoryEmptyDateService } from '../../medications/public/empty-date.service';
import { openInventoryItemForm } from '../../medications/public/open-inventory';
import { marName } from '../../medications/public/segments';
import { STEPS } from './changes';
import { seesDoses } from './dose-permission';
import { FacilityRulesService } from './facility-rules';
import { MedicationTaskManager } from './medication-task-manager';
import { CHANGES_PACKAGE, REFUSALS, refusalOfDetails, StepId } from './dose-steps';
import type { MedicationTaskGraph } from './task';
import { taskLinksOf } from './task-links';

/**
 * Contains `StepId`, so that a step's id can serve as the id of its option. `choose` treats
 * whatever is left at its end as 'order', so a new choice needs a branch of its own before that.
 */
type Choice = StepId | 'details' | 'script' | 'addItem' | 'changeItem' | 'emptyItem' | 'order';

/** More actions for a dose and its medication. */
@Component({
  selector: 'vrm-dose-menu',
  imports: [VrmMenuButtonComponent],
  template: `
    <vrm-menu-button [label]="'More options for ' + name()" [options]="options()" (optionSelected)="choose($event)" />
  `,
})
export class VrmDoseMenu {
  readonly task = input.required<MedicationTaskGraph>();
  /** Context for the analytics service. */
  readonly occasion = input<object>({});

  private readonly analytics = inject(AnalyticsService);
  private readonly emptyDates = inject(InventoryEmptyDateService);
  private readonly facility = inject(CurrentFacility).record;
  private readonly images = inject(ImageViewerService);
  private readonly manager = inject(MedicationTaskManager);
  private readonly overlay = inject(OverlayService);
  private readonly router = inject(Router);
  private readonly rules = inject(FacilityRulesService).current;
  private readonly sees = seesDoses();
  private readonly store = inject(Store);

  /**
   * The medication may not be there, as it can be loaded separately from the dose; the empty
   * object keeps the label working until then.
   */
  protected readonly name = computed(() => shownName(this.task().medication ?? {}, ''));
  protected readonly options = computed((): MenuOption<Choice>[] => {
    const { medication, availableInventoryItems } = this.task();
    // Without a medication, both flags are `false` and there is no script: the script entry is
    // disabled, and the last entry offers to flag.
    const { needsOrdering = false, isCycle = false, scriptImageFileId } = medication ?? {};
    /** Disables an option, and says below it what is missing. */
    const needs = (isThere: unknown, missing: string) => (isThere ? {} : { disabled: true, description: missing });
    // Decides about both entries that need a package. `choose` takes the first available item
    // without a check, which holds only while an empty list disables "Mark Inventory Empty".
    const isStocked = availableInventoryItems.length > 0;
    // The ordering entry is disabled for the status 'dc', and for a cycle medication that isn't
    // flagged. If `isCycle` and `needsOrdering` are both true, it stays enabled, so that the flag
    // can still be taken away.
    return [
      ...this.steps(),
      { id: 'details', label: `View ${marName(this.facility()?.state)} Details`, icon: 'text-box-check-outline' },
      {
        id: 'script',
        label: 'View Script Image',
        icon: 'file-document-outline',
        ...needs(scriptImageFileId, 'No Script'),
      },
      { id: 'addItem', label: 'Add Inventory Item', icon: 'plus', permission: 'medication.inventory.create' },
      {
        id: 'changeItem',
        label: 'Change Current Inventory',
        icon: 'swap-horizontal',
        permission: CHANGES_PACKAGE,
        ...needs(isStocked, 'No Inventory'),
      },
      {
        id: 'emptyItem',
        label: 'Mark Inventory Empty',
        icon: 'numeric-0-box-outline',
        permission: 'medication.inventory.update',
        ...needs(isStocked, 'No Inventory Selected'),
      },
      {
        id: 'order',
        label: needsOrdering ? 'Unflag for Ordering' : 'Flag for Ordering',
        icon: needsOrdering ? 'cart-off' : 'cart',
        permission: 'medication.orders.flag',
        disabled: medication?.statusId === 'dc' || (isCycle && !needsOrdering),
        description: needsOrdering
          ? 'Medication no longer needs to be ordered'
          : isCycle
            ? 'Cycle'
            : 'Medication is low and needs to be ordered',
      },
    ];
  });

  /** The same actions as a long press on the buttons, for users who can't do that. */
  private steps() {
    const task = this.task();
    // Doses that depend on a log are given or omitted without being prepared. The undo of "give"
    // in `STEPS` matches this: it takes them back to 'created'.
    const ids: StepId[] = task.logDependency ? ['give', 'omit'] : ['prep', 'give', 'omit'];
    return ids.map((id): MenuOption<Choice> => {
      // There are three outcomes. Without a refusal, `reason` is empty and spreading it adds
      // nothing. With 'done', the step is hidden. With any other refusal, it is shown as disabled
      // with the text from `REFUSALS`. All steps are hidden if `sees` says no.
      const refusal = refusalOfDetails(task, id, this.rules());
      const reason = refusal && { disabled: true, description: REFUSALS[refusal] };
      // The menu uses the long title, such as "Mark Prepared", and not the short label "Prep".
      const { title: label, icon } = STEPS[id];
      const hide = refusal === 'done' || !this.sees();
      return { id, label, icon, hide, permission: 'medication.tasks.create', ...reason };
    });
  }

  protected choose(choice: Choice) {
    const task = this.task();
    const { medication, availableInventoryItems } = task;
    const [item] = availableInventoryItems;
    // These comparisons narrow `choice` to a `StepId`, so that it can index `STEPS`. The manager
    // expects the state and not the step: 'give' is passed on as 'pass'.
    if (choice === 'prep' || choice === 'give' || choice === 'omit')
      return this.manager.openMarActionForm(STEPS[choice].state, task);
    if (choice === 'details')
      return this.router.navigate(taskLinksOf(task).details, { queryParamsHandling: 'preserve' });
    // Both assertions rest on the option being disabled without a `scriptImageFileId`.
    if (choice === 'script') return this.images.openPictureOrPdf(medication!.scriptImageFileId!, 'Script');
    if (choice === 'changeItem') return this.changeItem();
    if (choice === 'addItem') {
      // Tracked before the form opens, so the event counts openings and not saved items.
      this.track('medication_inventory_item_form_opened');
      return openInventoryItemForm(this.overlay, { medication: medication! });
    }
    if (choice === 'emptyItem') {
      // Concerns the first available item, the only one this menu can mark as empty.
      this.track('medication_inventory_item_marked_empty', { inventoryItemId: item!.id });
      return this.emptyDates.markEmpty(item!, events.markInventoryEmpty);
    }
    // Only 'order' is left here. The flag is read once and decides both the event and the action:
    // if it is set, 'medication_unflagged_for_ordering' is tracked and `unflagForOrdering` is
    // dispatched.
    const { needsOrdering, id } = medication!;
    this.track(`medication_${needsOrdering ? 'unflagged' : 'flagged'}_for_ordering`, { medicationId: id });
    return this.store.dispatch((needsOrdering ? events.unflagForOrdering : events.flagForOrdering)({ id }));
  }

  /** Selects the package for the next doses. */
  changeItem() {
    // Imported on demand, so the code of the form is loaded only when someone opens it.
    const load = () => import('./change-inventory.form');
    return this.overlay.showModal(load, { task: this.task() });
  }

  /**
   * Later properties win: values in `more` replace the medication's id, and both replace entries
   * of the same name in `occasion`.
   */
  private track(event: string, more: object = {}) {
    this.analytics.track(event, { ...this.occasion(), medicationId: this.task().medicationId, ...more });
  }
}
