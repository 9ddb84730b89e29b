import { inject, Injectable } from '@angular/core';
import { dueWithoutHold } from '../../core/doses/pauses';
import { DateRangeFilterValue, utcTexts } from '../../core/time/date-range-filter';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import type { Query } from '../../data/server/service';
import { CurrentFacility } from '../session/current-facility';
import { PermissionService } from '../session/permission.service';

/** The times that decide which records need attention, as UTC texts. */
export interface AttentionTimes {
  now: string;
  nextWeek: string;
  /** The facility's day. */
  today: readonly [start: string, end: string];
  /** The days that the user looks at. */
  range: readonly [start: string, end: string];
  /** Doses due until then are missed unless they were given or omitted. */
  dosesMissed: string;
  /** The same for care tasks with a time. Those of a whole day are missed when it is over. */
  careMissed: string;
  /** Without permission to view schedules, only their time tells which tasks belong to a whole day. */
  seesSchedules: boolean;
  /** The same for medications on hold. */
  seesMedications: boolean;
  /** Residents without a bowel movement since then need attention. */
  lastBowelMovement: string;
}

const HOUR = 3_600_000;
const textOf = (time: number) => new Date(time).toISOString();

/** The facility's rules for what is missed or late. The counts of the overview and the lists behind them share them. */
@Injectable({ providedIn: 'root' })
export class AttentionRules {
  private readonly ft = inject(FacilityTimeService);
  private readonly permissions = inject(PermissionService);
  private readonly settings = inject(CurrentFacility).settings;

  at(now: number, dateRange: Pick<DateRangeFilterValue, 'startDate' | 'endDate'>): AttentionTimes {
    const settings = this.settings();
    const day = this.ft.createDate(this.ft.today());
    const moment = this.ft.createDateTime(textOf(now));
    // at midnight, what is open leaves the lists of its day, and the night shift has to find it here
    const over = (code: string) =>
      textOf(Math.max(now - (settings[code]?.hours ?? 0) * HOUR, +moment.startOf('day') - 1));
    const days: number = settings['general.log.daysSinceLastBowelMovement']?.value ?? 0;
    return {
      now: textOf(now),
      nextWeek: textOf(+moment.plus({ days: 7 })),
      today: utcTexts({ startDate: day, endDate: day.endOf('day') }),
      range: utcTexts(dateRange),
      dosesMissed: over('general.medication.timeConsideredMissed'),
      careMissed: over('general.careTask.timeConsideredMissed'),
      seesSchedules: this.permissions.hasPermission('care.items.view'),
      seesMedications: this.permissions.hasPermission('medication.medications.view'),
      lastBowelMovement: textOf(+moment.minus({ days })),
    };
  }
}

/** Care tasks whose time is over. */
export const careTasksDue = (until: string, { seesSchedules, today }: AttentionTimes): Query =>
  seesSchedules
    ? {
        $joinRelation: { carePlanItemSchedule: true },
        $or: [
          { 'carePlanItemSchedule.typeId': { $ne: 'allday' }, scheduledFor: { $lt: until } },
          { 'carePlanItemSchedule.typeId': 'allday', scheduledFor: { $lt: today[0] } },
        ],
      }
    : {
        $or: [
          { scheduledFor: { $lt: today[0] } },
          // those of the whole day are due in its first hour
          { scheduledFor: { $gte: textOf(Date.parse(today[0]) + HOUR), $lt: until } },
        ],
      };

const ofActiveResidents = {
  'medication:resident.statusId': 'active',
  emptyOn: { $eq: null },
  $joinRelation: { medication: { resident: true } },
};

/** What needs attention, as queries. */
export const attention = {
  /** Doses that were due while their medication was on hold aren't missed: nobody might give them. */
  missedDoses: ({ range: [start, end], dosesMissed, seesMedications }: AttentionTimes): Query => ({
    ...(seesMedications && { $joinRelation: { medication: true }, ...dueWithoutHold }),
    $and: [
      { currentState: { $in: ['created', 'pop'] } },
      { scheduledFor: { $gte: start, $lte: end < dosesMissed ? end : dosesMissed } },
    ],
  }),
  missedCareTasks(times: AttentionTimes): Query {
    const [$gte, $lte] = times.range;
    const { $joinRelation, ...isOver } = careTasksDue(times.careMissed, times);
    return {
      ...($joinRelation && { $joinRelation }),
      $and: [{ currentState: 'scheduled' }, isOver, { scheduledFor: { $gte, $lte } }],
    };
  },
  /** Counts whose two people disagree, or have agreed on another number than the records say. */
  countDiscrepancies: (): Query => ({
    $allowRefs: true,
    $or: [
      { $not: { recordedQuantity: 'ref(witnessedQuantity)' } },
      // of a package that was emptied with something left in it
      { witnessedQuantity: { $null: true }, $not: { recordedQuantity: 'ref(countedQuantity)' } },
      { $not: { expectedQuantity: 'ref(witnessedQuantity)' }, recordedQuantity: { $null: false } },
      { $not: { expectedQuantity: 'ref(witnessedQuantity)' }, 'medicationInventoryItem.emptyOn': { $eq: null } },
    ],
    resolvedQuantity: { $null: true },
    $joinRelation: { medicationInventoryItem: true },
  }),
  openIncidentReports: (): Query => ({ status: { $ne: 'complete' } }),
  lastBowelMovements: ({ lastBowelMovement }: AttentionTimes): Query => ({
    $modify: { maxRecordedAt: [lastBowelMovement] },
  }),
  /** Residents for whom none was ever recorded. */
  noBowelMovements: ({ lastBowelMovement }: AttentionTimes): Query => ({
    $modify: { withoutBmLog: [lastBowelMovement] },
  }),
  expiredItems: ({ now }: AttentionTimes): Query => ({ ...ofActiveResidents, expireDate: { $lte: now } }),
  expiringItems: ({ now, nextWeek }: AttentionTimes): Query => ({
    ...ofActiveResidents,
    expireDate: { $gte: now, $lte: nextWeek },
  }),
};
