/*
 * Draws a control for each option of a report config: a date range, a single checkbox or a titled
 * list of them. A choice is written straight into the option object that the parent passed in, and
 * then `changed` is emitted without a value. The parent gets no new object, so the event is its
 * only sign that something is different.
 */
import { Component, input, output } from '@angular/core';
import { VrmCheckInput } from '../../../ui/controls/check-input';
import { VrmDateRangeFilterButtonComponent } from '../../../ui/filters/date-range-button';
import type { ResidentReportConfig } from '../template/report-configs';

/** The options of a report: its days, and what it shows of them. They are written into the config. */
@Component({
  selector: 'vrm-report-options',
  imports: [VrmCheckInput, VrmDateRangeFilterButtonComponent],
  template: `
    @for (option of config().options; track option.id) {
      @switch (option.type) {
        @case ('value') {
          <vrm-date-range-filter-button
            noQueryParams
            [dateRange]="option.value"
            (dateRangeChanged)="option.value = $event; changed.emit()"
          />
        }
        @case ('checkbox') {
          <vrm-check-input
            [label]="option.name"
            [value]="option.isChecked"
            (valueChange)="option.isChecked = !!$event; changed.emit()"
          />
        }
        @case ('checklist') {
          <h4>{{ option.name }}</h4>
          @for (box of option.options; track box.id) {
            <vrm-check-input
              [label]="box.name"
              [value]="box.isChecked"
              (valueChange)="box.isChecked = !!$event; changed.emit()"
            />
          }
        }
      }
    }
  `,
  styles: `
    :host {
      display: grid;
      justify-items: start;
    }
    vrm-date-range-filter-button {
      margin-bottom: var(--vrm-2);
    }
    h4 {
      margin-top: var(--vrm-2);
      color: var(--vrm-text-soft);
      font: var(--vrm-small);
    }
  `,
})
export class VrmReportOptions {
  /**
   * Not copied, so it has to be an object that may be written to, such as the builder's working
   * copy, and not a record from the store.
   */
  readonly config = input.required<ResidentReportConfig>();
  /**
   * Emitted after the write, so a listener already finds the new value in the config.
   */
  readonly changed = output();
}
