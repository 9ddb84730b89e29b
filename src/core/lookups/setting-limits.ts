/*
 * The smallest and largest number in each part of a facility's settings, in the units in which it is stored: forms offer
 * nothing else, and the server accepts nothing else. This file imports nothing, so that both use it.
 */

/** A week: nobody prepares doses earlier, or wants to hear of a missed one after that. */
const minutes = { min: 0, max: 10_080 } as const;

export const settingLimits = {
  /** Days, in every setting that is a single number. */
  value: { min: 1, max: 365 },
  days: { min: 1, max: 365 },
  weeks: { min: 1, max: 104 },
  hours: { min: 0, max: 168 },
  minutes,
  minutesBefore: minutes,
  minutesAfter: minutes,
  timeBetween: minutes,
  timeComplete: minutes,
  /** Metres around the facility. */
  radius: { min: 0, max: 100_000 },
  latitude: { min: -90, max: 90 },
  longitude: { min: -180, max: 180 },
} as const satisfies Record<string, { min: number; max: number }>;

/** Whether no number in the value of a setting is outside of its limits. */
export function isWithinLimits(value: unknown, name = ''): boolean {
  if (value && typeof value === 'object')
    return Object.entries(value).every(([part, inner]) => isWithinLimits(inner, part));
  const limits = typeof value === 'number' && settingLimits[name as keyof typeof settingLimits];
  return !limits || (Number(value) >= limits.min && Number(value) <= limits.max);
}
