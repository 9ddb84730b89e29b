import { Component, ElementRef, inject, input, model, viewChild } from '@angular/core';
import { DateTime } from 'luxon';
import { yearError } from '../../core/time/clock';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { Control } from './control';
import { VrmField, VrmInput } from './field';
import { pickerText } from './picker-text';
import { VrmPickerValue } from './picker-value';

/** A date field. Its value is the start of the day in the facility's time zone, or its end with `endOfDay`. */
@Component({
  selector: 'vrm-date-input',
  imports: [VrmField, VrmInput, VrmPickerValue],
  template: `
    <vrm-field [clearable]="showClear()" [of]="this">
      <input
        #input
        type="date"
        [vrmInput]="this"
        [min]="textOf(earliest())"
        [max]="textOf(latest()) || '9999-12-31'"
        [class.empty]="!shown.text()"
        [vrmPickerValue]="shown.text()"
        (input)="shown.read(input)"
        (blur)="shown.read(input)"
      />
    </vrm-field>
  `,
  styleUrl: './input.css',
})
export class VrmDateInputComponent extends Control<string | null> {
  readonly value = model<string | null>(null);
  override readonly label = input('Date');
  /** For birthdays: the same day in every time zone. */
  readonly calendarDay = input(false);
  /** For the last day on which something is valid. */
  readonly endOfDay = input(false);
  readonly earliest = input<string | null>();
  readonly latest = input<string | null>();
  readonly showClear = input(false);

  private readonly ft = inject(FacilityTimeService);
  private readonly input = viewChild.required<ElementRef<HTMLInputElement>>('input');

  protected readonly shown = pickerText(this.value, {
    format: (value) => this.textOf(value),
    parse: (day) => this.startOf(day),
    error: 'Invalid date',
    check: yearError,
  });
  override readonly textErrors = () => this.shown.errors();

  /** Opens the calendar from outside. */
  readonly datePicker = { open: () => this.input().nativeElement.showPicker() };

  protected textOf(value: string | null | undefined) {
    if (!value) return '';
    return (
      this.calendarDay() ? DateTime.fromISO(value, { zone: 'utc' }) : this.ft.convertDateTime(value)
    ).toISODate()!;
  }

  /** East of Greenwich the day begins while it is still yesterday in UTC, in which calendar days are read. */
  private startOf(day: string) {
    const here = this.ft.createDate(day);
    const there = DateTime.fromISO(day, { zone: 'utc' });
    const moment = this.calendarDay() ? DateTime.max(here, there) : this.endOfDay() ? here.endOf('day') : here;
    return moment.toUTC().toISO()!;
  }
}
