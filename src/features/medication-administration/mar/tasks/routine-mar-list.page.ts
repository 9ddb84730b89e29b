/*
 * Shows the recorded doses of one medication under filters that the user can change. The loader
 * requests the tasks and the inventory items, the store hands the tasks back through a signal, and
 * completeDoses joins that signal and the loader into tasks(). From there taskHistoryOf picks,
 * sorts and counts what is shown, so a change of the filters or of the rules' clock runs through
 * record again. The popover in filter() only leads to a dispatched action; it sets no state on the
 * page itself.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { shownName } from '../../../../core/doses/texts';
import { dotted } from '../../../../core/helpers/dotted';
import { lookupValue } from '../../../../core/lookups/lookups';
import { unlessInTime } from '../../../../core/time/due';
import { loader } from '../../../../data/loading/loader';
import { RoutineMarListPageActions } from '../../../../store/medication-administration/medication-pass';
import { PrescriptionsSelectors } from '../../../../store/medications/prescriptions';
import { CurrentFacility } from '../../../../store/session/current-facility';
import {
  RoutineMarListFilterPageActions,
  RoutineMarListFilters,
  uiRoutineMarListPageFeature,
} from '../../../../store/shared/page-filters';
import { VrmIcon } from '../../../../ui/components/icon';
import { VrmPlaceholder } from '../../../../ui/components/placeholder';
import { VrmStateLabelComponent } from '../../../../ui/components/state-label';
import { FilterPopover } from '../../../../ui/filters/filter-popover';
import { VrmItem } from '../../../../ui/lists/item-template';
import { VrmList } from '../../../../ui/lists/list';
import { PersonNamePipe } from '../../../../ui/pipes/text-pipes';
import { VrmRecordCounts } from '../../../../ui/record/record-counts';
import { VrmRecordFilterBar } from '../../../../ui/record/record-filter-bar';
import { DAYS, recordFilters } from '../../../../ui/record/record-filters';
import { VrmRecordRow } from '../../../../ui/record/record-row';
import { VrmPillComponent } from '../../../../ui/states/pill';
import { VrmResidentFrame } from '../../../../ui/people/resident-frame';
import { marName } from '../../../medications/public/segments';
import { completeDoses } from '../../tasks/complete-doses';
import { lastStep } from '../../tasks/dose-steps';
import { FacilityRulesService } from '../../tasks/facility-rules';
import type { MedicationTaskGraph } from '../../tasks/task';
import { MedicationTaskVMSelectors } from '../../tasks/task.selectors';
import { VrmDoseState } from './dose-state';
import { recordedStatusOf, taskHistoryOf } from './task-history';
import { VrmEditedBy } from '../../../../ui/people/edited-by';

/** The scheduled doses of one medication with their results, latest first. */
@Component({
  selector: 'vrm-routine-mar-list-page',
  imports: [
    VrmEditedBy,
    VrmDoseState,
    VrmIcon,
    VrmItem,
    VrmList,
    VrmPillComponent,
    VrmPlaceholder,
    VrmRecordCounts,
    VrmRecordFilterBar,
    VrmRecordRow,
    VrmResidentFrame,
    VrmStateLabelComponent,
  ],
  host: { class: 'ion-page' },
  templateUrl: './routine-mar-list.page.html',
  styles: `
    .counts {
      margin-bottom: var(--vrm-3);
      padding: var(--vrm-3) var(--vrm-4);
    }
    small {
      color: var(--vrm-text-soft);
      font: var(--vrm-small);
    }
    .notes {
      width: 20px;
      height: 20px;
      color: var(--vrm-danger-ink);
    }
  `,
})
export default class VrmRoutineMarListPage {
  readonly defaultHref = input.required<string>();

  private readonly facility = inject(CurrentFacility).record;
  private readonly popover = inject(FilterPopover);
  private readonly store = inject(Store);
  private readonly names = new PersonNamePipe();
  private readonly rules = inject(FacilityRulesService).current;

  private readonly stored = this.store.selectSignal(MedicationTaskVMSelectors.selectAllOfMedication);
  private readonly current = this.store.selectSignal(PrescriptionsSelectors.selectFromUrl);
  /**
   * The defaults of this page: with created, pop, pass and omit switched on and missedOnly off,
   * the states hide none of the doses that fall under these keys.
   */
  private readonly inForce = recordFilters<RoutineMarListFilters>(uiRoutineMarListPageFeature.selectFilters, {
    state: { created: true, pop: true, pass: true, omit: true },
    missedOnly: false,
  });
  protected readonly mar = computed(() => marName(this.facility()?.state));
  protected readonly filters = this.inForce.filters;
  protected readonly defaults = this.inForce.defaults;

  /**
   * tasks is declared further down because it needs the loader. That works here, since a computed
   * runs when it is first read and not while the fields are being set. The clock is taken from
   * rules(), so a new value there can turn a scheduled dose into a missed one without a reload.
   */
  protected readonly record = computed(() => taskHistoryOf(this.tasks(), this.filters(), this.rules().now));
  /**
   * The prescription from the URL comes first. As long as it is absent, the medication of the
   * first task has to serve, and that can be absent too while the list is empty.
   */
  protected readonly name = computed(() =>
    shownName(this.current()?.version ?? this.tasks()[0]?.medication, 'Medication'),
  );

  /**
   * The request carries the filters in force. taskHistoryOf applies them once more to whatever the
   * store holds, so tasks left there by an earlier, wider filter don't show up.
   */
  protected readonly loader = loader('record', ({ params: { medicationBatchId } }) => {
    // The inventory is sorted by falling itemNumber, so with more than 100 items the ones with the
    // highest numbers are asked for.
    const { loadMedicationTasks, getMedicationInventoryItems } = RoutineMarListPageActions;
    // with the empty packages, because old amounts are in the units of their package
    const query = { $limit: 100, medicationBatchId, $sort: { itemNumber: -1 as const } };
    return [
      loadMedicationTasks({ medicationBatchId: medicationBatchId!, filters: this.filters() }),
      getMedicationInventoryItems({ params: { query } }),
    ];
  });
  /**
   * Has to stand below stored and loader: fields are set from top to bottom, and both are handed
   * over right here.
   */
  private readonly tasks = completeDoses(this.stored, this.loader);

  /**
   * The omission wins over the giving, and the giving over the preparation. For a dose with a pop
   * and an omit, saidOf therefore names the user of the omit.
   */
  protected readonly lastStepOf = ({ mars: { omit, pass, pop } }: MedicationTaskGraph) => omit ?? pass ?? pop;

  /** "Given · Dana Whitlock", "Given at 10:09 PM · Dana Whitlock" */
  protected saidOf(task: MedicationTaskGraph) {
    const { now, zone } = this.rules();
    const name = this.names.transform(this.lastStepOf(task)?.facilityUser);
    // This is false for a dose whose last step isn't the giving. The empty string in the next line
    // keeps such a value out of the text.
    const givenAt = lastStep(task) === 'give' && unlessInTime(task.mars.pass?.performedAt, task.scheduledFor, zone);
    return dotted([recordedStatusOf(task, now).text + (givenAt || ''), name]);
  }

  /**
   * Without an omission there is no reasonId, and the lookup gets undefined.
   */
  protected reasonOf({ mars }: MedicationTaskGraph) {
    return lookupValue('omittedMedicationReasons', mars.omit?.omittedMedication.reasonId);
  }

  /**
   * The ids are the keys of filters.state by which taskHistoryOf looks up a dose. popOmitted and
   * passOmitted have no option of their own and follow omit.
   */
  protected async filter(event: Event) {
    const options = [
      { id: 'created', name: 'Scheduled' },
      { id: 'pop', name: 'Prepared' },
      { id: 'pass', name: 'Given' },
      { id: 'omit', name: 'Omitted' },
    ] as const;
    // The states are hidden while missedOnly is checked, because taskHistoryOf disregards them
    // then.
    const filters = await this.popover.ask<RoutineMarListFilters>(event, {
      sections: {
        state: { title: 'Filter by State', options, visibleWhen: ({ missedOnly }) => !missedOnly },
        missedOnly: { title: 'Filter by Missed', check: 'Show Missed Only' },
        dateRange: DAYS,
      },
      filters: this.filters(),
      defaults: this.defaults(),
    });
    // If the popover returns nothing, the filters in force stay as they are.
    if (filters) this.store.dispatch(RoutineMarListFilterPageActions.filterChanged(filters));
  }
}
