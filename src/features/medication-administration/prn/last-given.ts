/*
 * Derives what a template shows about earlier doses of one medication and the limits on the next.
 * The parent supplies the dose, its history and the next permitted moment; the computed signals
 * combine these with the facility's current time and recalculate when either changes. Nothing here
 * decides whether giving is allowed or writes any data.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Duration } from 'luxon';
import { medicationDose } from '../../../core/doses/texts';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmExpander } from '../../../ui/lists/expander';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { FacilityDateTimePipe, RelativeTimePipe } from '../../../ui/pipes/date-pipes';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmRecordAmounts } from '../mar/record/recorded-amounts';
import { FacilityRulesService } from '../tasks/facility-rules';
import { type EarlierDose, givenInPeriod } from './earlier-doses';
import type { PrnGraph } from './prn';
import { VrmEditedBy } from '../../../ui/people/edited-by';

/** When a medication was last given, and when it may be given again. Shown before anything else. */
@Component({
  selector: 'vrm-last-given',
  imports: [
    VrmEditedBy,
    FacilityDateTimePipe,
    PersonNamePipe,
    RelativeTimePipe,
    VrmAvatarComponent,
    VrmExpander,
    VrmIcon,
    VrmRecordAmounts,
  ],
  templateUrl: './last-given.html',
  styleUrl: './last-given.css',
})
export class VrmLastGiven {
  /** The new dose. */
  readonly dose = input.required<PrnGraph>();
  /** Newest first. */
  readonly earlier = input.required<readonly EarlierDose[]>();
  /**
   * Epoch milliseconds, since `wait` subtracts `now` from it: 5,400,000 ms ahead reads "1 h 30
   * min". Undefined makes `wait` undefined too.
   */
  readonly next = input.required<{ moment: number; isFull: boolean } | undefined>();
  /** Whether it may be given now, considering the time and its log. */
  readonly isAllowed = input.required<boolean>();

  /**
   * Kept as a signal and called inside each computed, so `wait` and `inPeriod` follow the clock.
   */
  private readonly rules = inject(FacilityRulesService).current;

  /**
   * Relies on the order of `earlier`; an empty list gives undefined.
   */
  protected readonly last = computed(() => this.earlier()[0]);
  protected readonly wait = computed(() => {
    const next = this.next();
    const { now, startOfDay } = this.rules();
    return (
      next && {
        ...next,
        format: startOfDay(next.moment) === startOfDay(now) ? 'TIME_12' : 'DAY_DATE_TIME',
        time: Duration.fromMillis(next.moment - now).toFormat("h 'h' m 'min'"),
      }
    );
  });
  /** Without one, nobody but its giver knows whether it is too early. */
  protected readonly hasLimit = computed(() => {
    // Either limit is enough, and zero counts as unset.
    const { medication } = this.dose();
    return !!medication?.doseIntervalHours || !!medication?.maxDose;
  });
  /**
   * Undefined without a maximum dose. A missing or zero period falls back to 24 hours.
   */
  protected readonly inPeriod = computed(() => {
    const { medication } = this.dose();
    if (!medication?.maxDose) return undefined;
    return {
      hours: medication.maxDosePeriodHours || 24,
      given: givenInPeriod(this.earlier(), medication, this.rules().now, this.dose()),
      most: medicationDose({ ...medication, dose: { value: medication.maxDose } }, medication),
    };
  });
}
