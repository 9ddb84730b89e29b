/*
 * Shows one date between two arrows, with an invisible date input over the text. The component
 * keeps no date of its own: arrows and calendar only emit `dateChange`, and the display moves once
 * the parent passes the new day back through `date`. Clearing the calendar gives an empty text,
 * which is not emitted.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { DurationUnit } from 'luxon';
import { DateInput } from '../../core/time/facility-time';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { DateFormat, formatDateTime } from '../../core/time/formats';
import { VrmIcon } from '../components/icon';

/** Shows a day, with arrows to the days beside it and a calendar. Its value has the format of URLs: "2024-03-10". */
@Component({
  selector: 'vrm-date-filter-header',
  imports: [VrmIcon],
  template: `
    <button type="button" class="icon-button" [attr.aria-label]="'Previous ' + unit()" (click)="step(-1)">
      <vrm-icon name="chevron-left" />
    </button>
    <label class="button">
      {{ text() }}
      <input
        #picker
        type="date"
        aria-label="Date"
        [value]="day().toISODate()"
        (change)="picker.value && dateChange.emit(picker.value)"
        (click)="picker.showPicker()"
      />
    </label>
    <button type="button" class="icon-button" [attr.aria-label]="'Next ' + unit()" (click)="step(1)">
      <vrm-icon name="chevron-right" />
    </button>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      justify-content: center;
    }
    label {
      position: relative;
      padding: 0 var(--vrm-3);
      text-align: center;
      white-space: nowrap;
    }
    /* The date input covers the whole button, so that phones open their own calendar. */
    input {
      position: absolute;
      inset: 0;
      width: 100%;
      opacity: 0;
      cursor: pointer;
    }
    label:focus-within {
      outline: var(--vrm-focus);
    }
  `,
})
export class VrmDateFilterHeaderComponent {
  readonly date = input<DateInput | null>();
  readonly moveBy = input<DurationUnit>('days');
  /**
   * Singular for the labels of the arrows: "days" becomes "day", as in "Previous day". A unit
   * without a final "s" stays as it is.
   */
  protected readonly unit = computed(() => this.moveBy().replace(/s$/, ''));
  readonly dateFormat = input<DateFormat>('DAY_LONG_DATE_LONG');
  readonly dateChange = output<string>();

  private readonly ft = inject(FacilityTimeService);
  protected readonly day = computed(() => this.ft.createDate(this.date()));
  protected readonly text = computed(() => formatDateTime(this.day(), this.dateFormat()));

  protected step(count: 1 | -1) {
    // Luxon adds days and months by the calendar, so a day of 23 or 25 hours still counts as one
    // step. With `moveBy` set to "months", a step back from 2024-03-31 emits "2024-02-29", as the
    // day is cut to the length of the month.
    this.dateChange.emit(
      this.day()
        .plus({ [this.moveBy()]: count })
        .toISODate(),
    );
  }
}
