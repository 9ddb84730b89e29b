/*
 * Shows a single task of the record under its resident and passes changes of its state to
 * `CareTaskManager`. The route's `careTaskId` decides what is fetched, and the page renders the
 * task from the store, so a saved change shows without another request. The way back is worked out
 * from the loaded task, because the route names the task but not its item.
 */
import { Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { pageParam } from '../../../data/loading/current-page';
import { loader } from '../../../data/loading/loader';
import { RouterSelectors } from '../../../data/session/router.state';
import { CareTasksSelectors } from '../../../store/care/care';
import { CareTaskDetailPageActions, careTaskRelations } from '../../../store/care/care-pages';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmLoadingPlaceholderComponent } from '../../../ui/lists/loading-placeholder';
import { VrmResidentFrame } from '../../../ui/people/resident-frame';
import { CareTaskManager, CareTaskState } from '../public/care-task-manager';
import { VrmCareTaskDetails } from '../tasks/task-details';

/** One care task of the record. It is completed here with its details, often long after it was due. */
@Component({
  selector: 'vrm-caretask-detail',
  imports: [VrmCareTaskDetails, VrmLoadingPlaceholderComponent, VrmLoadState, VrmPlaceholder, VrmResidentFrame],
  host: { class: 'ion-page' },
  template: `
    <vrm-resident-frame subtitle="Care Task" [back]="back()" (refreshed)="loader.refresh($event)">
      <vrm-load-state [hasRecords]="!!task()" [loader]="loader"><vrm-loading-placeholder /></vrm-load-state>
      @if (task(); as task) {
        <vrm-care-task-details [task]="task" (stateChange)="onStateChange($event)" />
      } @else if (loader.state() === 'ready') {
        <vrm-placeholder icon="delete" title="This care task is not in the record" />
      }
    </vrm-resident-frame>
  `,
})
export default class VrmCareTaskDetailPage {
  private readonly manager = inject(CareTaskManager);
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly queryParams = this.store.selectSignal(RouterSelectors.selectQueryParams);
  private readonly residentId = pageParam('residentId');
  protected readonly task = this.store.selectSignal(CareTasksSelectors.selectCareTask);

  protected readonly loader = loader('care task', ({ params: { careTaskId } }) =>
    CareTaskDetailPageActions.fetchCareTask({ id: careTaskId!, params: { query: { $eager: careTaskRelations } } }),
  );
  /** To the record of its item, with the filters in force there. */
  protected readonly back = computed(() => {
    // Undefined until the task is loaded, and also if it is not found.
    const itemId = this.task()?.carePlanItemId;
    // For resident 7 and item 42 this leads to `/residents/7/careplan/42/car`. Without an item it
    // falls back to the care plan, `/residents/7/careplan`.
    const commands = ['/residents', this.residentId(), 'careplan', ...(itemId ? [itemId, 'car'] : [])];
    return this.router.createUrlTree(commands, { queryParams: this.queryParams() }).toString();
  });

  protected onStateChange(state: CareTaskState) {
    // `useForm` asks who did it and when, as the current user and time would often be wrong here.
    // It has no effect on undoing, which the manager handles before it looks at forms. The `!`
    // holds because the details that emit this event are rendered only with a task.
    void this.manager.change(this.task()!, state, CareTaskDetailPageActions, { useForm: true });
  }
}
