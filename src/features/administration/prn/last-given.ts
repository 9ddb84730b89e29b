/*
 * Works out what to show before another dose is given: how long ago the last one was, when the
 * next is allowed, and how much of the maximum is used up. All of it derives from the dose at
 * hand, the earlier doses and the current house rules, whose `now` serves as the present moment.
 */
import { Component, computed, inject, input } from '@angular/core';
import { toTotalString } from '../../../core/doses/amounts';
import { formatStrength, medicationDose } from '../../../core/doses/texts';
import { lookupValue } from '../../../core/lookups/lookups';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { formatRelativeTime } from '../../../core/time/relative-time';
import type { PrnAmount } from '../../../data/entities/records';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmExpander } from '../../../ui/lists/expander';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { HouseRulesService } from '../tasks/house-rules';
import { givenInPeriod, isTooSoon, nextAfter } from './earlier-doses';
import type { PrnGraph } from './prn';

/** When a medication was last given, and from when on it may be given again: the first thing to see before giving it. */
@Component({
  selector: 'vrm-last-given',
  imports: [FacilityDateTimePipe, PersonNamePipe, VrmAvatarComponent, VrmExpander, VrmIcon],
  templateUrl: './last-given.html',
  styleUrl: './last-given.css',
})
export class VrmLastGiven {
  /** The one that is about to be given. */
  readonly dose = input.required<PrnGraph>();
  /** Newest first. */
  readonly earlier = input.required<readonly PrnGraph[]>();

  private readonly ft = inject(FacilityTimeService);
  private readonly rules = inject(HouseRulesService).current;

  /**
   * Relies on the order of `earlier`; undefined when nothing was given before.
   */
  protected readonly last = computed(() => this.earlier()[0]);
  /**
   * The result of `rules()` is not used, but reading it makes the text renew whenever the rules
   * do. Otherwise "ago" could stand still as long as the same dose stays the last.
   */
  protected readonly ago = computed(() => {
    this.rules();
    return this.relative(this.last()?.givenAt);
  });
  /**
   * Undefined without a medication, or when it is not too soon. If it is 2 pm and the next dose is
   * due at 6 pm, the time alone is shown; if it is due at 2 am tomorrow, the day is shown as well.
   */
  protected readonly next = computed(() => {
    const { medication } = this.dose();
    const { now, startOfDay } = this.rules();
    if (!medication || !isTooSoon(this.earlier(), medication, now)) return undefined;
    const moment = nextAfter(this.earlier(), medication)!;
    const format = startOfDay(moment) === startOfDay(now) ? 'TIME_12' : 'DAY_DATE_TIME';
    return { moment, format, in: this.relative(moment) };
  });
  /**
   * Undefined without a maximum, and also for a maximum of 0. A missing or zero period counts as
   * 24 hours. For `most`, the maximum takes the place of the medication's dose, so that it is
   * worded like one.
   */
  protected readonly inPeriod = computed(() => {
    const { medication } = this.dose();
    if (!medication?.maxDose) return undefined;
    return {
      hours: medication.maxDosePeriodHours || 24,
      given: givenInPeriod(this.earlier(), medication, this.rules().now, this.dose()) || 'nothing',
      most: medicationDose({ ...medication, dose: { value: medication.maxDose } }, medication),
    };
  });

  protected typeOf = ({ amountTypeId }: PrnAmount) => lookupValue('amountTypes', amountTypeId);
  /**
   * A `qty` amount is shown as it was entered; others are formatted as a total of one amount, with
   * the context of their own record.
   */
  protected amountOf = (amount: PrnAmount, { context }: PrnGraph) =>
    amount.amountTypeId === 'qty' ? amount.amount : toTotalString([amount], context);
  protected strengthOf = ({ strength }: PrnAmount, { medication }: PrnGraph) =>
    formatStrength(strength, medication?.measurementId, medication?.formId);

  /**
   * Gives an empty text for a missing moment, so the template needs no check of its own.
   */
  private relative(moment: string | number | undefined) {
    return moment ? formatRelativeTime(moment, { days: 7 }, { ft: this.ft, noDatePastThreshold: true }) : '';
  }
}
