/*
 * Shows one task in a modal, found by the id that the opener passes in. The task is read from the
 * store at once and fetched again with its relations, so known data can show before the reply. A
 * change goes through `CareTaskManager`, and its result decides whether the modal closes.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { loader } from '../../../data/loading/loader';
import { CareTasksSelectors } from '../../../store/care/care';
import { CareTaskInfoPageActions, careTaskRelations } from '../../../store/care/care-pages';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { CareTaskManager, CareTaskState } from '../public/care-task-manager';
import { VrmCareTaskDetails } from './task-details';

/** A care task above the list in which it was tapped. */
@Component({
  selector: 'vrm-caretask-info-page',
  imports: [VrmCareTaskDetails, VrmLoadState, VrmModalFrame, VrmPlaceholder],
  template: `
    <vrm-modal-frame title="Care Task Info" [residentId]="task()?.residentId" (closeClicked)="close()">
      <div class="column stack">
        <vrm-load-state [hasRecords]="!!task()" [loader]="loader" />
        @if (task(); as task) {
          <vrm-care-task-details [task]="task" (stateChange)="onStateChange($event)" />
        } @else if (loader.state() === 'ready') {
          <vrm-placeholder icon="delete" title="This care task was deleted or belongs to another facility" />
        }
      </div>
    </vrm-modal-frame>
  `,
})
export default class VrmCaretaskInfoPage {
  readonly careTaskId = input.required<string>();

  private readonly manager = inject(CareTaskManager);
  private readonly shown = inject(VerimoModal);
  private readonly store = inject(Store);
  private readonly tasks = this.store.selectSignal(CareTasksSelectors.selectEntities);
  private readonly join = this.store.selectSignal(CareTasksSelectors.selectGraphOf);

  /**
   * Looks up the plain record first and joins its relations after that. An unknown id gives
   * `undefined` without a join, and the template then shows the placeholder once the loader is
   * ready.
   */
  protected readonly task = computed(() => {
    const task = this.tasks()[this.careTaskId()];
    return task && this.join()(task);
  });
  protected readonly loader = loader('care task', () =>
    CareTaskInfoPageActions.fetchCareTask({
      id: this.careTaskId(),
      params: { query: { $eager: careTaskRelations } },
    }),
  );

  /** After an omission it stays open, and shows its reason. */
  protected async onStateChange(state: CareTaskState) {
    // No options are passed, so a completion is signed by the current user, now, unless the step
    // has details of its own to ask for.
    const isSaved = await this.manager.change(this.task()!, state, CareTaskInfoPageActions);
    // `change` resolves to `false` if the user cancels, the step is refused or another change of
    // the task is pending. The modal then stays open, with the task as it was.
    if (isSaved && state !== 'omitted') this.close();
  }

  protected close() {
    this.shown.close();
  }
}
