/*
 * Edits a date range either as a year with a preset or as two typed days. The inputs write to
 * `draft`, which may be incomplete, and only a whole draft is passed on to `value`. In the other
 * direction, a `value` set from outside is normalized into a new draft. Presets derive both dates
 * from the year and the preset's name, while typed days replace one date at a time.
 */
import { Component, computed, effect, inject, input, model, untracked } from '@angular/core';
import { transformedValue } from '@angular/forms/signals';
import { DateTime } from 'luxon';
import { isEqual } from '../../core/helpers/is-equal';
import {
  DateRangeFilterValue,
  getYearRange,
  normalizeDateRangeFilter,
  StoredDateRange,
} from '../../core/time/date-range-filter';
import type { DateRangePresetId } from '../../core/time/date-ranges';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { Control } from '../controls/control';
import { VrmDateInputComponent } from '../controls/date-input';
import { VrmSelect } from '../controls/select';
import { VrmToggleButtonComponent } from '../controls/toggle-button';

/** A range that is being typed: its dates may be missing. */
type Draft = Omit<DateRangeFilterValue, 'startDate' | 'endDate'> & Record<'startDate' | 'endDate', DateTime | null>;

/**
 * Both dates must exist and be in order. A single day passes, because the template moves a typed
 * end date to the end of its day; an end on the day before the start fails.
 */
const isWhole = ({ startDate, endDate }: Draft) => !!startDate && !!endDate && startDate <= endDate;

/** A date range: a preset such as "Past 30 Days", or any two days. */
@Component({
  selector: 'vrm-date-range-picker-control',
  imports: [VrmDateInputComponent, VrmSelect, VrmToggleButtonComponent],
  template: `
    @let range = draft();
    <vrm-toggle-button
      [disabled]="disabled()"
      [options]="types"
      [value]="range.type"
      (vrmChange)="chooseType($event.value)"
    />
    @if (range.type === 'preset') {
      <vrm-select
        label="Year"
        [disabled]="disabled()"
        [options]="years"
        [required]="true"
        [value]="range.year"
        (valueChange)="chooseYear($event)"
      />
      <vrm-select
        label="Preset"
        [disabled]="disabled()"
        [options]="presets()"
        [required]="true"
        [value]="range.preset"
        (valueChange)="choosePreset({ preset: $event })"
      />
    } @else {
      <vrm-date-input
        label="Start Date"
        [disabled]="disabled()"
        [touched]="true"
        [value]="textOf(range.startDate)"
        (valueChange)="draft.set({ ...range, startDate: dayOf($event) })"
      />
      <vrm-date-input
        label="End Date"
        [disabled]="disabled()"
        [errors]="isInvalid() ? [wrong] : []"
        [touched]="true"
        [value]="textOf(range.endDate)"
        (valueChange)="draft.set({ ...range, endDate: dayOf($event)?.endOf('day') ?? null })"
      />
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--vrm-5);
    }
  `,
})
export class VrmDateRangePickerControl extends Control<DateRangeFilterValue | null> {
  readonly value = model<DateRangeFilterValue | null>(null);
  /** The range that counts as not modified. */
  readonly defaultValue = input<DateRangeFilterValue>();
  readonly defaultPreset = input<DateRangePresetId>();
  readonly includePresets = input<readonly DateRangePresetId[]>();
  readonly excludePresets = input<readonly DateRangePresetId[]>();

  private readonly ft = inject(FacilityTimeService);
  protected readonly types = [
    { id: 'preset' as const, name: 'Preset Range' },
    { id: 'custom' as const, name: 'Custom Range' },
  ];
  protected readonly years = getYearRange().map((year) => ({ id: year, name: `${year}` }));
  protected readonly wrong = { kind: 'invalidDateRange', message: 'Invalid date range' };

  /**
   * While a date is missing or the order is wrong, `parse` returns only an error: the draft keeps
   * what was typed, and `value` keeps the last whole range.
   */
  protected readonly draft = transformedValue<DateRangeFilterValue | null, Draft>(this.value, {
    format: (value) => this.wholeOf(value),
    parse: (draft) => (isWhole(draft) ? { value: draft as DateRangeFilterValue } : { error: this.wrong }),
  });
  protected readonly presets = computed(() => this.presetsOf(this.draft().year));
  /**
   * Judges the draft and not `value`, which may still hold an earlier, valid range.
   */
  readonly isInvalid = computed(() => !isWhole(this.draft()));
  readonly isReset = computed(() => isEqual(this.draft(), this.wholeOf(this.defaultValue())));

  constructor() {
    super();
    // without a value from outside, the displayed range becomes the value
    effect(() => {
      // Filling `value` runs the effect once more, which then finds a range and stops. If a form
      // later sets `null`, the range is filled in again.
      const shown = this.value() ? undefined : this.wholeOf(null);
      if (shown) untracked(() => this.value.set(shown));
    });
  }

  reset() {
    // Goes through the draft, so that inputs and `value` change together, and half-typed dates are
    // dropped.
    this.draft.set(this.wholeOf(this.defaultValue()));
  }

  protected chooseType(type: DateRangeFilterValue['type'] | null) {
    // A custom range starts with the dates shown so far. Going back to presets drops the typed
    // dates and takes the default range.
    if (type === 'custom') this.draft.set({ ...this.draft(), type });
    else this.draft.set(this.wholeOf(null));
  }

  protected chooseYear(year: number) {
    // The presets on offer depend on the year. One that the new year offers too is kept; otherwise
    // the choice falls back to January, so that the select doesn't hold a preset missing from its
    // options.
    const isOffered = this.presetsOf(year).some(({ id }) => id === this.draft().preset);
    this.choosePreset(isOffered ? { year } : { year, preset: 'january' });
  }

  protected choosePreset(choice: Partial<Pick<Draft, 'type' | 'year' | 'preset'>>) {
    const chosen = { ...this.draft(), ...choice };
    // The dates are always looked up again: with "january" selected, changing only the year moves
    // both dates to January of that year.
    const { start, end } = this.ft.getPresetDictionary(chosen.year)[chosen.preset].range;
    this.draft.set({ ...chosen, startDate: start, endDate: end });
  }

  /**
   * The date inputs exchange texts in UTC: midnight of March 10, 2024 in Los Angeles becomes
   * "2024-03-10T08:00:00.000Z". An emptied input comes back through `dayOf` as `null`, which makes
   * the draft incomplete.
   */
  protected readonly textOf = (day: DateTime | null) => day && day.toUTC().toISO();
  protected readonly dayOf = (text: string | null) => (text ? this.ft.createDate(text) : null);

  private wholeOf(value: StoredDateRange | null | undefined) {
    return normalizeDateRangeFilter(value, this.ft, this.defaultPreset());
  }

  private presetsOf(year: number) {
    const includePresets = this.includePresets();
    const excludePresets = this.excludePresets();
    return this.ft.generateDateRangePresets({ year, includePresets, excludePresets });
  }
}
