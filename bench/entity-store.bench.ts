import '@angular/compiler';
import { Action, combineReducers } from '@ngrx/store';
import { EntityKey, forEveryEntity } from '../src/data/entities/entities';
import { toActions } from '../src/data/entities/normaliser';
import { entitySlice } from '../src/data/entities/slice';
import type { EntityEvent } from '../src/data/entities/events';

/**
 * The road of an answer from its text to what pages read, against parsing the same text in the same run: a ratio means
 * the same on every machine.
 */
const TASKS = 5000;
const LOGS = 2000;
const rounds = { warm: 20, counted: 41 };

const list = <T>(count: number, make: (index: number) => T) => Array.from({ length: count }, (_, index) => make(index));
const moment = (minute: number) => new Date(Date.UTC(2027, 0, 1, 0, minute)).toISOString();
const stamped = (id: string, fields: object) => ({
  id,
  orgId: 'o1',
  facilityId: 'f1',
  createdAt: moment(7),
  createdBy: 'u1',
  updatedAt: null,
  updatedBy: null,
  ...fields,
});
const person = (id: string) => stamped(id, { firstName: `Person ${id}`, lastName: 'Example', displayName: null });

/** As the pass asks for them: with doses, drug, schedule, resident and who did what. Arrival is not the list's order. */
const task = (index: number) =>
  stamped(`t${index}`, {
    scheduledFor: moment((index * 7919) % 1440),
    currentState: 'pass',
    residentId: `r${index % 150}`,
    medicationId: `m${index % 900}`,
    medicationBatchId: `b${index % 900}`,
    medicationScheduleId: `s${index % 1200}`,
    amountNotes: null,
    amounts: [stamped(`a${index}`, { medicationInventoryItemId: `i${index % 900}`, amount: '1', strength: '5' })],
    medication: stamped(`m${index % 900}`, { brandName: `Drug ${index % 900}`, strength: '5', formId: 'tablet' }),
    schedule: stamped(`s${index % 1200}`, { medicationId: `m${index % 900}`, times: [{ time: '08:00' }] }),
    resident: person(`r${index % 150}`),
    mars: [stamped(`x${index}`, { state: 'pass', performedAt: moment(9), facilityUser: person(`u${index % 40}`) })],
  });
const log = (index: number) =>
  stamped(`w${index}`, { residentId: `r${index % 150}`, recordAt: moment((index * 104729) % 9000), amount: 8 });

const reducer = combineReducers(forEveryEntity((key) => entitySlice(key).reducer));
type State = ReturnType<typeof reducer>;
const { selectAll } = entitySlice('medicationTasks').selectors;

function bring(state: State, key: EntityKey, event: EntityEvent, reply: unknown) {
  const next = toActions(key, event, reply).reduce<State>(reducer, state);
  selectAll(next);
  return next;
}

/** The median time of each piece of work. They take turns, so that whatever else the machine does slows all of them. */
function medians(...works: (() => unknown)[]) {
  const times = works.map((): number[] => []);
  for (let round = 0; round < rounds.warm + rounds.counted; round++)
    for (const [at, work] of works.entries()) {
      const start = performance.now();
      work();
      if (round >= rounds.warm) times[at]!.push(performance.now() - start);
    }
  return times.map((all) => all.sort((a, b) => a - b)[Math.floor(rounds.counted / 2)]!);
}

const text = JSON.stringify({ total: TASKS, limit: TASKS, skip: 0, data: list(TASKS, task) });
const empty = reducer(undefined, { type: 'start' } as Action);
const load = () => bring(empty, 'medicationTasks', 'loadSuccess', JSON.parse(text));
const full = bring(load(), 'waterLogs', 'loadSuccess', list(LOGS, log));
let turn = 0;
const change = () =>
  bring(full, 'medicationTasks', 'patched', stamped(`t${turn++ % TASKS}`, { currentState: `state ${turn}` }));

const [parsing = 0, loading = 0, live = 0] = medians(() => JSON.parse(text), load, change);
console.log(`Parsing ${TASKS} tasks: ${parsing.toFixed(1)} ms`);
console.log(
  `From their text to the selector: ${loading.toFixed(1)} ms, ${(loading / parsing).toFixed(2)} times parsing`,
);
console.log(`One live event into ${TASKS} tasks and ${LOGS} logs: ${live.toFixed(2)} ms`);
