import { BadRequest } from '@feathersjs/errors';
import type { Area, Special } from '../records/areas.ts';
import { labelOf } from '../records/names.ts';
import type { Entry } from '../records/relations.ts';
import type { Key, Records } from '../records/record-types.ts';
import { mayKeepAll } from '../session/session.ts';

/** The lowest value of numbers. Those of logs have their limits in `src/core/logs/readings.ts`. */
const least: { readonly [Type in Key]?: { readonly [Field in keyof Records[Type]]?: number } } = {
  carePlanItemSchedules: { byMonthDay: 1 },
  facilities: { capacity: 1 },
  medicationInventoryItems: { refills: 0 },
  medications: { doseIntervalHours: 0, maxDosePeriodHours: 0 },
  // "every 0 days" would be every day
  medicationSchedules: { dayInterval: 1, weekInterval: 1 },
  residents: { height: 0 },
  rooms: { capacity: 0 },
};

/** What was saved under earlier rules can still be changed elsewhere. */
const highEnough = (limits: Readonly<Record<string, number>>): Special => ({
  rule({ session }, before: Entry | null, after: Entry) {
    if (mayKeepAll(session)) return;
    for (const [field, min] of Object.entries(limits)) {
      const value = after[field];
      if (value === null || value === before?.[field] || Number(value) >= min) continue;
      throw new BadRequest(`${labelOf(field)} has to be at least ${min}`, { key: field });
    }
  },
});

export default {
  records: Object.fromEntries(Object.entries(least).map(([key, limits]) => [key, highEnough(limits)])),
} satisfies Area;
