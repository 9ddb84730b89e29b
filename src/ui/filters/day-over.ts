import { Component, computed, inject, input, output } from '@angular/core';
import type { DateTime } from 'luxon';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { FacilityDateTimePipe } from '../pipes/date-pipes';
import { VrmCalloutComponent } from '../states/callout';

/**
 * Says that a list shows an earlier day: one that is open at midnight stays on its day. For the `page-footer` place of a page:
 * above the list, it would push down what somebody is about to tap.
 */
@Component({
  selector: 'vrm-day-over',
  imports: [FacilityDateTimePipe, VrmCalloutComponent],
  template: `
    @if (isOver()) {
      <vrm-callout type="warning">
        {{ day() | facilityDateTime: 'DAY_DATE' }} is over. These are the {{ records() }} of that day.
        <button type="button" class="text-link" (click)="todayChosen.emit(ft.today())">Show today</button>
      </vrm-callout>
    }
  `,
  styles: `
    :host:not(:empty) {
      display: block;
      padding: var(--vrm-2) var(--vrm-gutter);
      border-top: 1px solid var(--vrm-edge);
      background: var(--vrm-card);
    }
    vrm-callout {
      max-width: var(--vrm-column);
      margin: 0 auto;
    }
    /* it may appear where a card was: a tap that was meant for that must not lead to another day */
    button {
      animation: wait 1s step-end;
    }
    @keyframes wait {
      from {
        pointer-events: none;
      }
    }
  `,
})
export class VrmDayOver {
  readonly day = input.required<DateTime>();
  /** What the list shows: "doses". */
  readonly records = input.required<string>();
  readonly todayChosen = output<string>();

  protected readonly ft = inject(FacilityTimeService);
  protected readonly isOver = computed(() => this.day().toISODate()! < this.ft.today());
}
