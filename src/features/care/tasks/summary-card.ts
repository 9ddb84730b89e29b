import { Component, input } from '@angular/core';
import type { CareTaskGraph } from '../../../store/care/care';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';

/** The care task, shown above the forms that record it. */
@Component({
  selector: 'vrm-care-task-summary-card',
  imports: [FacilityDateTimePipe],
  template: `
    @let task = careTask();
    <b>{{ task.carePlanItem?.name }}</b>
    <span class="soft">
      {{ task.scheduledFor | facilityDateTime: (task.isAllDay ? 'DAY_DATE' : 'DAY_DATE_TIME') }}
      @if (task.isAllDay) {
        (All Day)
      }
    </span>
    @if (task.carePlanItem?.instructions; as instructions) {
      <p class="prose-plain">{{ instructions }}</p>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--vrm-1);
      overflow-wrap: anywhere;
    }
    b {
      font: var(--vrm-label);
    }
  `,
})
export class VrmCareTaskSummaryCardComponent {
  readonly careTask = input.required<CareTaskGraph>();
}
