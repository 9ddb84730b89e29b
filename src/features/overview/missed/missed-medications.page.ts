/*
 * Feeds `VrmMissedTasks` with doses that are past their time. The ids of missed doses are kept
 * first, then `doses` selects by these ids, joins the related records and drops doses of paused
 * medications. `tasks` adds the resident from the store, and `keptTasks` brings back doses that
 * left the store after they were recorded.
 */
import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { isHeldAt } from '../../../core/doses/pauses';
import { shownName } from '../../../core/doses/texts';
import { matchesQuery } from '../../../core/matcher/matches-query';
import { loader } from '../../../data/loading/loader';
import {
  doseRelations,
  MissedMedicationTasksPageActions,
} from '../../../store/medication-administration/medication-pass';
import { MedicationTasksSelectors } from '../../../store/medication-administration/medication-tasks';
import { attention } from '../../../store/overview/attention';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { keptRows } from '../../../ui/lists/kept-rows';
import { VrmRecordRow } from '../../../ui/record/record-row';
import {
  completeDoses,
  MedicationTaskGraph,
  MedicationTaskVMSelectors,
  VrmDoseState,
} from '../../medication-administration/public/scheduled-doses';
import { attentionTimes } from '../attention-times';
import { keptTasks } from './kept-tasks';
import { VrmMissedTasks } from './missed-tasks';

/** Doses that were neither given nor omitted in time. Each can be recorded here. */
@Component({
  selector: 'vrm-missed-medications-page',
  imports: [VrmDoseState, VrmMissedTasks, VrmRecordRow],
  host: { class: 'ion-page' },
  template: `
    <vrm-missed-tasks icon="pill-x" title="Missed Medications" [loader]="loader" [tasks]="tasks()">
      <ng-template let-task>
        <vrm-record-row [at]="task.scheduledFor" [link]="linkOf(task)">
          <vrm-dose-state row-start page="Missed Medication Tasks Page" [task]="task" />
          <span row-title translate="no">{{ nameOfDose(task) }}</span>
          <p translate="no">{{ task.doseString }}</p>
        </vrm-record-row>
      </ng-template>
    </vrm-missed-tasks>
  `,
})
export default class VrmMissedMedicationsPage {
  private readonly store = inject(Store);
  private readonly all = this.store.selectSignal(MedicationTasksSelectors.selectAll);
  private readonly join = this.store.selectSignal(MedicationTaskVMSelectors.selectJoin);
  private readonly residents = this.store.selectSignal(ResidentsSelectors.selectEntities);
  private readonly times = attentionTimes();

  protected readonly loader = loader('missed doses', () => {
    const query = { ...attention.missedDoses(this.times.loaded()), $limit: 200, $eager: doseRelations };
    return MissedMedicationTasksPageActions.loadMedicationTasks({ params: { query } });
  });
  /**
   * The matcher is built once for each change of the times and shared by `kept` and `doses`. It
   * tests the `$and` conditions and leaves out the query's other ones.
   */
  private readonly isMissed = computed(() => {
    const { $and } = attention.missedDoses(this.times.now());
    return matchesQuery({ $and });
  });
  /**
   * Here a dose is tested with its real state, in `doses` with the state `created`. A dose that is
   * recorded while listed therefore stays: its id is kept and its copy still passes.
   */
  private readonly kept = keptRows(() => this.all().filter(this.isMissed()));
  /**
   * The pause can be checked only after the join, which supplies the medication. It is judged at
   * the time the dose was scheduled for, not at the present time. A dose whose medication is
   * unknown stays in the list.
   */
  private readonly doses = completeDoses(
    computed(() =>
      this.all()
        // those that are missed, or were until somebody recorded them
        .filter((task) => this.kept().has(task.id) && this.isMissed()({ ...task, currentState: 'created' }))
        .map(this.join())
        .filter(({ medication, scheduledFor }) => !medication || !isHeldAt(medication, scheduledFor)),
    ),
    this.loader,
  );
  /**
   * `resident` is undefined while the store lacks that person. `VrmMissedTasks` then requests the
   * resident, and this computation runs again when the store has it.
   */
  protected readonly tasks = keptTasks({
    tasks: computed(() => this.doses().map((task) => ({ ...task, resident: this.residents()[task.residentId] }))),
    kept: this.kept,
    stored: this.store.selectSignal(MedicationTasksSelectors.selectEntities),
    list: this.loader,
    // These doses come with the same relations as those of the list, since they pass through the
    // same row template.
    load: ($in) =>
      MissedMedicationTasksPageActions.loadMedicationTasks({
        params: { query: { id: { $in }, $eager: doseRelations } },
      }),
  });

  /**
   * The medication can be undefined, because `doses` lets such tasks through.
   */
  protected nameOfDose({ medication }: MedicationTaskGraph) {
    return shownName(medication, 'Medication');
  }

  /**
   * For resident r1, batch b1 and task t1 the parts form
   * /residents/r1/medications/mar/b1/tasks/t1.
   */
  protected linkOf({ residentId, medicationBatchId, id }: MedicationTaskGraph) {
    return ['/residents', residentId, 'medications', 'mar', medicationBatchId, 'tasks', id];
  }
}
