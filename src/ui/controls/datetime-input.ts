import { Component, ElementRef, inject, input, model, viewChild } from '@angular/core';
import { transformedValue } from '@angular/forms/signals';
import { yearError } from '../../core/time/clock';
import { DATE_FORMATS } from '../../core/time/formats';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { Control } from './control';
import { VrmField, VrmInput } from './field';
import { VrmPickerValue } from './picker-value';

/** The values of both fields, in the facility's time zone: `2024-03-10` and `14:30`. */
interface Parts {
  day: string;
  time: string;
  isHalf: boolean;
}
const nothing: Parts = { day: '', time: '', isHalf: false };
const fixedTimes = { startOfDay: '00:00', endOfDay: '23:59' };

/**
 * A date and a time in the facility's time zone, whatever zone the device has. What was typed stays, also outside of the
 * limits: whoever uses this refuses it with `momentError`, as forms do. The space in "11:40 PM" would open the browser's
 * clock, which swallows the "P".
 */
@Component({
  selector: 'vrm-datetime-input',
  imports: [VrmField, VrmInput, VrmPickerValue],
  template: `
    <vrm-field [clearable]="showClear()" [label]="dateLabel()" [of]="this">
      <input
        #day
        type="date"
        [vrmInput]="this"
        [min]="partsOf(earliest()).day"
        [max]="partsOf(latest()).day || '9999-12-31'"
        [class.empty]="!parts().day"
        [vrmPickerValue]="parts().day"
        (input)="read()"
        (blur)="read()"
      />
    </vrm-field>
    <vrm-field piece="-time" [label]="timeLabel()" [of]="this">
      <input
        #time
        type="time"
        [vrmInput]="this"
        piece="-time"
        [class.empty]="!parts().time"
        [vrmPickerValue]="parts().time"
        (input)="read(time.value)"
        (blur)="read(time.value)"
        (keydown.space)="$event.preventDefault()"
      />
    </vrm-field>
  `,
  styleUrl: './input.css',
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(min(9.375rem, 100%), 1fr));
      gap: var(--vrm-4) var(--vrm-3);
    }
  `,
})
export class VrmDatetimeInputComponent extends Control<string | null> {
  readonly value = model<string | null>(null);
  readonly dateLabel = input('Date');
  readonly timeLabel = input('Time');
  readonly earliest = input<string | null>();
  readonly latest = input<string | null>();
  readonly showClear = input(false);
  /** The time to use if only a day is chosen: `08:00`, or one of these. */
  readonly autoSetTime = input<'startOfDay' | 'endOfDay' | 'currentTime' | (string & {})>('startOfDay');

  private readonly ft = inject(FacilityTimeService);
  private readonly day = viewChild.required<ElementRef<HTMLInputElement>>('day');
  private readonly time = viewChild.required<ElementRef<HTMLInputElement>>('time');

  protected readonly parts = transformedValue<string | null, Parts>(this.value, {
    format: (value) => this.partsOf(value),
    parse: ({ day, time, isHalf }) => {
      const message = isHalf ? 'Invalid date' : day && !time ? 'Enter the time' : yearError(day);
      return {
        value: day && !message ? this.ft.parseTime(time, day).toUTC().toISO() : null,
        error: message ? { kind: 'text', message } : undefined,
      };
    },
  });
  override readonly textErrors = () => this.parts.parseErrors();

  protected partsOf(value: string | null | undefined): Parts {
    if (!value) return nothing;
    const here = this.ft.convertDateTime(value);
    return { day: here.toISODate(), time: here.toFormat(DATE_FORMATS.TIME_24), isHalf: false };
  }

  /** Only a new day brings its usual time along: one that was cleared has to be entered. */
  protected read(typedTime?: string) {
    const day = this.day().nativeElement;
    const time = this.time().nativeElement;
    const before = this.parts();
    const isNewDay = !!day.value && day.value !== before.day;
    const usual = before.time || (isNewDay ? this.timeForNone(day.value) : '');
    // While a field is half filled, its value must not be replaced, or the typed half would be lost.
    const next: Parts = {
      day: day.validity?.badInput ? before.day : day.value,
      time: time.validity?.badInput ? before.time : (typedTime ?? (time.value || usual)),
      isHalf: !!day.validity?.badInput || !!time.validity?.badInput,
    };
    if (next.day !== before.day || next.time !== before.time || next.isHalf !== before.isHalf) this.parts.set(next);
  }

  private timeForNone(day: string) {
    const choice = this.autoSetTime();
    const time =
      choice === 'currentTime'
        ? this.ft.createDateTime().toFormat(DATE_FORMATS.TIME_24)
        : (fixedTimes[choice as keyof typeof fixedTimes] ?? choice);
    const first = this.partsOf(this.earliest());
    const last = this.partsOf(this.latest());
    if (day === last.day && time > last.time) return last.time;
    return day === first.day && time < first.time ? first.time : time;
  }
}
