/*
 * Measures what one live event costs in a store that already holds a day's records. Each event is
 * turned into actions, run through the combined reducers and then read by every view in `views`,
 * all inside `bring`. The records are loaded first, kind by kind, and then 80 new ones of each
 * kind are added one at a time. The state is carried from one event to the next, so selectors that
 * remember their last result meet a store in which little has changed, as in the running app.
 */
import '@angular/compiler';
import { Action, combineReducers } from '@ngrx/store';
import { EntityKey, forEveryEntity } from '../src/data/entities/entities';
import { toActions } from '../src/data/entities/normaliser';
import { entitySlice } from '../src/data/entities/slice';
import type { EntityEvent } from '../src/data/entities/events';
import { MedicationInventoryItemsSelectors } from '../src/store/medications/inventory';
import { TaskLogsSelectors } from '../src/store/logs/log-selectors';
import {
  MedicationMarsSelectors,
  MedicationTaskAmountsSelectors,
  MedicationTasksSelectors,
} from '../src/store/medication-administration/medication-tasks';
import { FacilityTime } from '../src/core/time/facility-time';
import { MedicationTask } from '../src/data/entities/records';
import { byTimes, groupOf, progressOf } from '../src/features/medication-administration/dashboard/progress';
import { indexedBy } from '../src/store/shared/indexes';
import { ResidentsSelectors } from '../src/store/residents/residents';

/** From one live event to what the medication pass and the rounds read of it, at the end of a busy day. */
const TASKS = 5000;
const RESIDENTS = 150;
/**
 * `createdAt` comes first, so that `make` may replace it.
 */
const list = (count: number, make: (index: number) => object) =>
  Array.from({ length: count }, (_, index) => ({ createdAt: moment(index), ...make(index) }));
/**
 * The remainder keeps all times within one UTC day: minute 1500 becomes 60, which is 01:00 on 1
 * January.
 */
const moment = (minute: number) => new Date(Date.UTC(2027, 0, 1, 0, minute % 1440)).toISOString();
const ofTask = (index: number) => ({ medicationTaskId: `t${index % TASKS}` });

const reducer = combineReducers(forEveryEntity((key) => entitySlice(key).reducer));
type State = ReturnType<typeof reducer>;
const facilityTime = new FacilityTime('America/Los_Angeles');
const progress = indexedBy<MedicationTask, ReturnType<typeof progressOf>, [day: string]>('residentId', (tasks, day) =>
  progressOf(tasks, day, facilityTime),
);
function rounds(state: State) {
  // The tasks are due from 08:00 to 17:00 UTC, which in Los Angeles in January is midnight to
  // 09:00, so all of them fall on the day asked for.
  const byResident = progress(MedicationTasksSelectors.selectAll(state), '2027-01-01');
  return byTimes(
    ResidentsSelectors.selectAll(state).map((one) => groupOf(one, { progress: byResident[one.id] ?? [] })),
  );
}
const views: readonly ((state: State) => unknown)[] = [
  MedicationMarsSelectors.selectMarsByTaskId,
  MedicationTaskAmountsSelectors.selectAllByTaskId,
  MedicationInventoryItemsSelectors.selectAvailableAndAllInventory,
  TaskLogsSelectors.selectTaskLogs,
  rounds,
];
function bring(state: State, key: EntityKey, event: EntityEvent, message: unknown) {
  const next = toActions(key, event, message).reduce<State>(reducer, state);
  // The results are dropped: selectors compute only when called, so calling them is the work to be
  // measured.
  for (const select of views) select(next);
  return next;
}

const mar = (index: number) => ({ ...ofTask(index), id: `x${index}`, performedBy: 'u1', performedAt: moment(index) });
/**
 * Items outnumber batches, 1200 to 900, so batches `b0` to `b299` hold two items each and the
 * others one.
 */
const records: [EntityKey, object[]][] = [
  ['residents', list(RESIDENTS, (index) => ({ id: `r${index}`, firstName: `Person ${index}` }))],
  [
    'medicationTasks',
    list(TASKS, (index) => ({
      id: `t${index}`,
      residentId: `r${index % RESIDENTS}`,
      scheduledFor: moment(480 + (index % 10) * 60),
    })),
  ],
  ['medicationMars', list(TASKS, (index) => ({ ...mar(index), state: 'pop' }))],
  ['medicationTaskAmounts', list(TASKS, (index) => ({ ...ofTask(index), id: `a${index}` }))],
  ['medicationInventoryItems', list(1200, (index) => ({ id: `i${index}`, medicationBatchId: `b${index % 900}` }))],
  ['bloodPressureLogs', list(2000, (index) => ({ ...ofTask(index), id: `l${index}`, recordAt: moment(index) }))],
];
let state = reducer(undefined, { type: 'start' } as Action);
// The views run during loading too, so they have read the full store before the first measured
// event.
for (const [key, all] of records) state = bring(state, key, 'add', all);

for (const [key, all] of records) {
  const times = Array.from({ length: 80 }, (_, turn) => {
    const start = performance.now();
    // A copy under a new id is an addition, yet still points to the same task or resident as its
    // model. A new resident has no tasks, which is where `rounds` falls back to an empty list.
    state = bring(state, key, 'created', { ...all[turn], id: `new ${turn}`, state: 'pass' });
    return performance.now() - start;
  });
  // The first 20 turns are warm-up. Of the 60 left, index 30 is the upper of the two middle times.
  const median = times.slice(20).sort((a, b) => a - b)[30]!;
  console.log(`One live event of ${key}: ${median.toFixed(2)} ms`);
}
