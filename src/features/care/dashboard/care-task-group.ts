/*
 * Shows the care tasks it is given as rows of a virtual list, or a short text when there are none.
 * It neither filters nor sorts: which tasks appear, and in what order, is settled by whoever
 * passes them in.
 */
import { Component, input } from '@angular/core';
import type { CareTaskGraph } from '../../../store/care/care';
import { DashboardCarePageActions } from '../../../store/care/care-pages';
import { VrmVirtualRows } from '../../../ui/lists/virtual-rows';
import { CareTaskPart, VrmCareTaskRow } from '../public/care-task-row';

/** The tasks in a panel of the dashboard. */
@Component({
  selector: 'vrm-care-task-group',
  imports: [VrmCareTaskRow, VrmVirtualRows],
  template: `
    @if (careTasks().length) {
      <div role="list"><vrm-rows [items]="careTasks()" [template]="row" /></div>
    } @else {
      <p class="soft">No open tasks</p>
    }
    <ng-template #row let-task><vrm-care-task-row [screen]="screen" [shows]="shows()" [task]="task" /></ng-template>
  `,
  styles: `
    :host {
      display: block;
    }
    p {
      padding: var(--vrm-3) var(--vrm-4);
    }
  `,
})
export class VrmCareTaskGroupComponent {
  readonly careTasks = input.required<readonly CareTaskGraph[]>();
  readonly shows = input.required<readonly CareTaskPart[]>();
  /**
   * Held as a field because the template can only reach members of the class, not imports.
   */
  protected readonly screen = DashboardCarePageActions;
}
