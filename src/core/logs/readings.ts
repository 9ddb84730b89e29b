/*
 * What can be read or estimated for a log: forms offer nothing else, and the server accepts nothing else. This file imports
 * nothing, so that both use it.
 */

const pulse = { required: true, min: 0, max: 500, integer: true } as const;
const pressure = { required: true, min: 10, max: 400, integer: true } as const;
const hours = { min: 0, max: 24 } as const;

/** Limits of each number, by type of log. */
export const readings = {
  behaviorLogs: {
    occurrences: { required: true, min: 0, max: 100 },
    duration: { min: 0, max: 10_000 },
  },
  bloodPressureLogs: { systolic: pressure, diastolic: pressure, pulse },
  bloodSugarLogs: { level: { required: true, min: 0, max: 3000 } },
  // a second helping is more than the whole meal
  foodLogs: { amount: { required: true, min: 0, max: 500 } },
  oxygenLogs: { level: { required: true, min: 0, max: 100, integer: true }, pulse },
  sleepLogs: { hoursAsleep: hours, hoursAwake: hours, timesUp: { min: 0, max: 20 } },
  temperatureLogs: { temperature: { required: true, min: 80, max: 120 } },
  urineLogs: { amount: { min: 0, max: 3000 } },
  waterLogs: { amount: { required: true, min: 0, max: 300 } },
  weightLogs: { weight: { required: true, min: 0, max: 1000 } },
} as const satisfies Record<string, Record<string, Limits>>;

export interface Limits {
  required?: true;
  min: number;
  max: number;
  integer?: true;
}
