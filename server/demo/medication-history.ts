/*
 * Plays back the doses that were due before eleven this morning. Tasks are read in order of time,
 * and the position of each in that order decides what happened to it: missed, omitted or given.
 * `entryOf` supplies the person and the moment, `measure` takes the blood pressure where the
 * schedule asks for a log, and `give` records the dose and the amount drawn from the current
 * supply. Schedules, tasks and inventory must exist already.
 */
import { DateTime } from 'luxon';
import type { MedicationInventoryItem, MedicationTask, OmittedMedication } from '../../src/data/entities/records.ts';
import type { Fields, Found } from '../records/query-types.ts';
import { cycle, type DemoFacility } from './demo-facility.ts';

export const after = ['medication-inventory', 'staff'];

const reasons: [reasonId: OmittedMedication['reasonId'], notes: string][] = [
  ['refused', 'Not hungry, and no pills either.'],
  ['out', 'At the eye doctor until the afternoon.'],
  ['refused', ''],
  ['contaminated', 'Fell on the floor.'],
  ['homeVisit', 'With the family for the weekend.'],
  ['undelivered', 'The pharmacy delivers tomorrow.'],
  ['hospital', 'Taken in for observation.'],
];

/**
 * Serves as the query option and, through `typeof`, as the source of the `Task` type, so the
 * loaded relations and the type can't drift apart.
 */
const withOrigin = { $eager: { schedule: true, medication: true } } as const;
type Task = Found<'medicationTasks', typeof withOrigin>;

/** A month of doses until this morning: one in twenty omitted, one in fifty missed, the others given. */
export default (facility: DemoFacility) => {
  const { call, isMain } = facility;
  const current = call.list('medicationInventoryItems', { isCurrent: true });
  // Finds the current package of a batch. If a batch had two current items, the later one would
  // win.
  const items = new Map(current.map((item) => [item.medicationBatchId, item]));
  // The sorting matters: the index drives all the patterns below, so another order would spread
  // the omissions differently.
  const past = { scheduledFor: { $lt: facility.at(0, '11:00') }, $sort: { scheduledFor: 1 } };
  const tasks = call.list('medicationTasks', { ...past, ...withOrigin });
  tasks.forEach((task, index) => {
    const isPast = task.scheduledFor < facility.at(0);
    // Tasks 49, 99 and so on are left untouched, which makes them missed. Doses of today are
    // exempt from this and from the regular omissions.
    if (isPast && index % 50 === 49) return;
    const how = entryOf(facility, task, index);
    const { schedule, medication } = task;
    // `measure` also writes a log, so it must run only for doses of type `log` and only after
    // missed ones have been skipped.
    const isLow = schedule!.doseTypeId === 'log' && measure(facility, task, how, index);
    const isHeld = medication!.statusId === 'hold' && task.scheduledFor > medication!.heldAt!;
    if (isLow || isHeld || (isPast && index % 20 === 7)) {
      // Low pressure or a medication on hold goes before the list of reasons. Otherwise the
      // reasons take turns: tasks 7, 27 and 47 get the first, second and third.
      const [reasonId, notes] = isLow || isHeld ? (['held', ''] as const) : cycle(reasons, Math.floor(index / 20));
      call.patch('medicationTasks', task.id, { currentState: 'omit', omission: { reasonId, notes, ...how } });
    } else give(facility, task, 'pass', how, items.get(task.medicationBatchId)!);
  });
  // Noon lies after the limit of eleven above, so this dose is still untouched. It ends as `pop`
  // instead of `pass`.
  const noon = { scheduledFor: facility.at(0, '12:00'), medicationId: facility.idOf('medication 2 Furosemide') };
  for (const task of isMain ? call.list('medicationTasks', { ...noon, ...withOrigin }) : [])
    give(facility, task, 'pop', entryOf(facility, task, 0), items.get(task.medicationBatchId)!);
};

/** Who gave a dose and when: some minutes after its time, but never in the future. */
function entryOf(facility: DemoFacility, { scheduledFor }: MedicationTask, index: number) {
  const due = DateTime.fromISO(scheduledFor, { zone: facility.place.zone });
  // The hour is that of the facility's own zone: before 10 the caregiver, before 16 `alex`, later
  // `jonas`. The second facility has the caregiver for all.
  const shift = due.hour < 10 || !facility.isMain ? 'caregiver' : due.hour < 16 ? 'alex' : 'jonas';
  // The delay is 0 to 12 minutes: task 20, due at 08:00, is given at 08:07. If that is still to
  // come, the current moment is taken instead.
  const performedAt = DateTime.min(due.plus({ minutes: index % 13 }), DateTime.now())
    .toUTC()
    .toISO()!;
  return { performedBy: facility.idOf(`staff ${shift}`), performedAt };
}

type Entry = ReturnType<typeof entryOf>;

/** Amounts need the time of their doses, because the remaining supply is calculated from them. */
function give(
  { call }: DemoFacility,
  task: Task,
  currentState: 'pop' | 'pass',
  how: Entry,
  item: MedicationInventoryItem,
) {
  call.patch('medicationTasks', task.id, { currentState, ...how });
  // The shape of a dose depends on its type: a single value, the lower end of a range, a fixed 25
  // for a `log` dose, or else the first entry of a list.
  const { dose, doseTypeId }: Fields = task.schedule!;
  const total = {
    amountTypeId: 'total' as const,
    amount: dose.value ?? dose.min ?? (doseTypeId === 'log' ? '25' : dose[0]),
  };
  // drops don't convert to the milliliters of their package
  const isLoose = task.schedule!.doseMeasurementId === 'unit' && item.amountMeasurementId === 'ml';
  const medicationInventoryItemId = isLoose ? null : item.id;
  // Narcotics are recorded as a quantity of one, other medications by their total.
  call.create('medicationTaskAmounts', {
    ...(task.medication!.isNarcotic ? ({ amountTypeId: 'qty', amount: '1' } as const) : total),
    medicationTaskId: task.id,
    medicationInventoryItemId,
    strength: item.strength,
    createdAt: how.performedAt,
  });
}

/** Records the blood pressure for a dose, and returns whether it is too low. */
function measure({ call }: DemoFacility, { id, residentId }: MedicationTask, how: Entry, index: number) {
  // Every ninth task, starting with 0, reads 96 over 52 and is reported as too low. The others lie
  // between 112 and 136: task 10 gives 112 + 3 * 4, so 124 over 80.
  const systolic = index % 9 ? 112 + (index % 7) * 4 : 96;
  call.create('bloodPressureLogs', {
    residentId,
    medicationTaskId: id,
    recordAt: how.performedAt,
    recordedBy: how.performedBy,
    systolic,
    diastolic: systolic - 44,
    pulse: 64 + (index % 12),
    notes: '',
  });
  return systolic < 100;
}
