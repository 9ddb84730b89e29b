/*
 * Builds the task graph of a single dose for tests, with facility rules and a dose that depends on
 * blood pressure to go with it. A test passes just the parts its case is about, and they are
 * spread over the defaults. The result comes from the real taskGraph, so whatever that derives is
 * derived as in the app. The dose and the rules share one moment: by default the clock of the
 * rules stands exactly at the scheduled time.
 */
import type {
  Medication,
  MedicationInventoryItem,
  MedicationSchedule,
  MedicationTask,
  MedicationTaskAmount,
} from '../../../data/entities/records';
import type { FacilityRules } from '../tasks/facility-rules';
import { taskGraph } from '../tasks/task';

export const DUE = '2024-03-10T15:00:00.000Z';

/**
 * Each part replaces whole top-level fields: a schedule with its own dose loses the default value
 * of 10 entirely.
 */
interface Parts {
  task?: Partial<MedicationTask>;
  medication?: Partial<Medication>;
  schedule?: Partial<MedicationSchedule>;
  items?: Partial<MedicationInventoryItem>[];
  amounts?: object[];
  log?: object;
}

/** One tablet of 10 mg, due in the morning, with a current package. */
export function dose({ task, medication, schedule, items = [{ id: 'item' }], amounts = [], log }: Parts = {}) {
  // A package with emptyOn stays in "all" but is left out of "available". Packages passed in get
  // no default id.
  const all = items.map((item) => ({ strength: '10', amountMeasurementId: 'mg', itemNumber: 1, ...item }));
  return taskGraph(
    {
      id: 't1',
      residentId: 'r1',
      scheduledFor: DUE,
      currentState: 'created',
      amountNotes: null,
      ...task,
    } as MedicationTask,
    {
      medication: {
        id: 'm1',
        genericName: 'Lisinopril',
        statusId: 'active',
        formId: 'tablet',
        version: 1,
        measurementId: 'mg',
        strength: '10',
        ...medication,
      } as Medication,
      schedule: { dose: { value: '10' }, doseMeasurementId: 'mg', dtstart: DUE, ...schedule } as MedicationSchedule,
      mars: {},
      amounts: amounts as MedicationTaskAmount[],
      inventory: { all, available: all.filter(({ emptyOn }) => !emptyOn) } as {
        all: MedicationInventoryItem[];
        available: MedicationInventoryItem[];
      },
      log,
    },
  );
}

/** The rules at the time of the dose, in a facility that counts narcotics and has no time restrictions. */
export const rules = (changes: Partial<FacilityRules> = {}): FacilityRules => ({
  now: Date.parse(DUE),
  prep: {},
  give: {},
  countsNarcotics: true,
  mayAddPackages: false,
  seesLogs: true,
  daysNew: 3,
  zone: 'UTC',
  // Midnight in UTC, in milliseconds, to fit the zone above. A test that changes the zone must
  // change this, too.
  startOfDay: (moment) => new Date(moment).setUTCHours(0, 0, 0, 0),
  ...changes,
});

/** Held if the systolic pressure is below 100, otherwise 25 mg. */
export const byPressure = {
  type: 'bp' as const,
  rules: [
    {
      conditions: [{ field: 'systolic', operator: '<', value: 100 }],
      action: { type: 'hold' as const, doseTypeId: null, dose: null },
    },
    { conditions: [], action: { type: 'give' as const, doseTypeId: 'value' as const, dose: { value: '25' } } },
  ],
} as unknown as NonNullable<MedicationSchedule['dose']>;
