/**
 * How long the server needs for the busiest page: a day of 5,000 medication tasks with their relations, out of a month
 * of them. `node server/bench/busy-day.ts`
 */
import { randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { ids } from '../demo/house.ts';
import { everywhere } from '../records/access.ts';
import type { Fields } from '../records/relations.ts';
import type { Key } from '../records/table.ts';
import { startServer } from '../test/client.ts';

const [aDay, days, oneDay] = [5000, 30, 86_400_000];
const env = { DATABASE: join(mkdtempSync(join(tmpdir(), 'bench-')), 'server.sqlite'), DEMO_SIZE: 'large' };
const timed = async <T>(name: string, work: () => T | Promise<T>) => {
  const from = performance.now();
  const result = await work();
  console.log(`${String(Math.round(performance.now() - from)).padStart(6)} ms  ${name}`);
  return result;
};

let server = await timed('first start, with 150 residents', () => startServer(env));
const midnight = new Date().setUTCHours(0, 0, 0, 0);
await timed(`writing ${4 * aDay * days} records`, () =>
  server.work(everywhere, {}, (call) => {
    const stamps = { orgId: ids.organization, facilityId: ids.A, createdAt: new Date().toISOString() };
    // past the rules and the news: this measures reading
    const write = (key: Key, fields: Fields) => {
      const id = randomUUID();
      call.database.write(key, { id, ...stamps, ...fields });
      return id;
    };
    const residents = call.list('residents', { facilityId: ids.A }).map(({ id }) => id);
    const medications = Array.from({ length: 1500 }, (_, index) => {
      const residentId = residents[index % residents.length];
      const medicationId = write('medications', { residentId, brandName: 'Brand', instructions: 'With water' });
      return { residentId, medicationId, medicationScheduleId: write('medicationSchedules', { medicationId }) };
    });
    for (let task = 0; task < aDay * days; task++) {
      const scheduledFor = new Date(midnight - (task % days) * oneDay + (task % 24) * 3_600_000).toISOString();
      const of = medications[task % medications.length]!;
      const medicationTaskId = write('medicationTasks', { ...of, scheduledFor, currentState: 'pass' });
      write('medicationTaskAmounts', { medicationTaskId, amountTypeId: 'qty', amount: '1' });
      for (const state of ['pop', 'pass']) write('medicationMars', { medicationTaskId, state });
    }
  }),
);
await server.stop();
server = await timed('starting again with all that', () => startServer(env));

const [client] = await server.signedIn('admin');
const scheduledFor = { $gte: new Date(midnight).toISOString(), $lt: new Date(midnight + oneDay).toISOString() };
const $eager = { amounts: true, mars: true, schedule: true, medication: true };
const [{ residentId }] = (await client!.find('medication-tasks', { scheduledFor, $limit: 1 })).data;
for (const [name, query] of Object.entries({
  'a day with four relations': { $limit: aDay, $eager },
  'the day alone': { $limit: aDay },
  'how many there are': { $limit: 0 },
  'the day of one resident': { residentId, $eager },
}))
  for (const turn of ['first', 'then'])
    await timed(`${name}, ${turn}`, () => client!.find('medication-tasks', { scheduledFor, ...query }));
await server.stop();
rmSync(dirname(env.DATABASE), { recursive: true });
