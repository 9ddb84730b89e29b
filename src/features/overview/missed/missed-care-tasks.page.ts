/*
 * Feeds `VrmMissedTasks` with care tasks that are past their time. The loader requests them,
 * `keptRows` notes the ids of those still scheduled, and `tasks` then selects by these ids, so
 * that a row stays when its task is finished. `keptTasks` adds back those that left the store, and
 * a second loader fetches the care plan items that tasks lack.
 */
import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { matchesQuery } from '../../../core/matcher/matches-query';
import type { CareTask } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { careTaskRelations, MissedCareTasksPageActions } from '../../../store/care/care-pages';
import { CareTasksSelectors } from '../../../store/care/care';
import { attention } from '../../../store/overview/attention';
import { keptRows } from '../../../ui/lists/kept-rows';
import { VrmCareTaskRow } from '../../care/public/care-task-row';
import { withNewInstructions } from '../../care/public/new-instructions';
import { attentionTimes } from '../attention-times';
import { keptTasks } from './kept-tasks';
import { VrmMissedTasks } from './missed-tasks';

/**
 * The resident is requested too, because the name and room head each group.
 */
const $eager = { ...careTaskRelations, resident: true };

/** Care tasks that were neither completed nor omitted in time. Each can be recorded here. */
@Component({
  selector: 'vrm-missed-care-tasks-page',
  imports: [VrmCareTaskRow, VrmMissedTasks],
  host: { class: 'ion-page' },
  template: `
    <vrm-missed-tasks icon="healing-x" title="Missed Care Tasks" [loader]="loader" [tasks]="tasks()">
      <ng-template let-task>
        <vrm-care-task-row [screen]="screen" [shows]="['name', 'date', 'time']" [task]="task" />
      </ng-template>
    </vrm-missed-tasks>
  `,
})
export default class VrmMissedCareTasksPage {
  private readonly store = inject(Store);
  private readonly all = this.store.selectSignal(CareTasksSelectors.selectAll);
  private readonly join = this.store.selectSignal(CareTasksSelectors.selectGraphOf);
  private readonly times = attentionTimes();

  protected readonly screen = MissedCareTasksPageActions;
  /**
   * The request takes its times from `loaded()`, while the check in `missed` takes them from
   * `now()`.
   */
  protected readonly loader = loader('missed care tasks', () => {
    const query = { ...attention.missedCareTasks(this.times.loaded()), $limit: 200, $eager };
    return MissedCareTasksPageActions.loadCareTasks({ params: { query } });
  });
  /**
   * Only scheduled tasks are offered here. `tasks` below asks for the id alone, so a later change
   * of state doesn't remove the row. Both `loader` and `kept` must be declared before `tasks`,
   * whose initializer reads them.
   */
  private readonly kept = keptRows(() => this.missed(({ currentState }) => currentState === 'scheduled'));
  protected readonly tasks = keptTasks({
    tasks: withNewInstructions(
      computed(() => this.missed(({ id }) => this.kept().has(id))),
      () => 'missed',
    ),
    kept: this.kept,
    stored: this.store.selectSignal(CareTasksSelectors.selectEntities),
    list: this.loader,
    // Uses the same relations as the list, so a task loaded by its id has what its row needs.
    load: ($in) => MissedCareTasksPageActions.loadCareTasks({ params: { query: { id: { $in }, $eager } } }),
  });

  constructor() {
    // the same as for residents: see `VrmMissedTasks`
    loader('care plan', () => {
      // Tasks often share an item, so ids are made unique, and sorting gives the same query for
      // the same set: b, a, b becomes a, b.
      const $in = [...new Set(this.tasks().flatMap((task) => (task.carePlanItem ? [] : task.carePlanItemId)))].sort();
      const query = { id: { $in }, $eager: { carePlanItemSchedules: true } };
      // Until the list is ready, its own answer may still bring the items. An empty array requests
      // nothing.
      return $in.length && this.loader.state() === 'ready'
        ? MissedCareTasksPageActions.getCarePlanItems({ params: { query } })
        : [];
    });
  }

  /** Those that are missed, or were until somebody finished them. */
  private missed(isListed: (task: CareTask) => boolean) {
    const { $and } = attention.missedCareTasks(this.times.now());
    const isMissed = matchesQuery({ $and });
    // `isListed` runs first, so only chosen tasks are joined. The check sees a copy that counts as
    // scheduled, so a completed task still passes by its times, while the returned task keeps its
    // real state. The copy also offers the schedule under the name `carePlanItemSchedule`.
    return this.all()
      .filter(isListed)
      .map(this.join())
      .filter((task) => isMissed({ ...task, currentState: 'scheduled', carePlanItemSchedule: task.schedule }));
  }
}
