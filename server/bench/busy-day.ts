/**
 * Measures the busiest page: a day of 5,000 medication tasks with their relations.
 * `node server/bench/busy-day.ts`
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { DateTime } from 'luxon';
import { startServer } from '../test/client.ts';

/**
 * Both starts get this same path, so the second one opens the database that the first has filled.
 * The folder is new for each run, which keeps runs apart.
 */
const env = { DATABASE: join(mkdtempSync(join(tmpdir(), 'bench-')), 'server.sqlite'), DEMO_SIZE: 'large' };
const timed = async <T>(name: string, work: () => T | Promise<T>) => {
  const from = performance.now();
  const result = await work();
  console.log(`${String(Math.round(performance.now() - from)).padStart(6)} ms  ${name}`);
  return result;
};

await (await timed('first start, with all records', () => startServer(env))).stop();
const server = await timed('starting again', () => startServer(env));
const [client] = await server.signedIn('admin');
const today = DateTime.now().setZone('America/Los_Angeles');
const scheduledFor = { $gte: today.startOf('day').toISO(), $lte: today.endOf('day').toISO() };
const $eager = { amounts: true, mars: true, schedule: true, medication: true };
/**
 * Takes the resident from the day's first task, so that the last query has tasks to find. A day
 * without tasks would stop the run here.
 */
const [{ residentId }] = (await client!.find('medication-tasks', { scheduledFor, $limit: 1 })).data;
// Each query runs twice in a row, so the log shows a first run next to a repeated one.
for (const [name, query] of Object.entries({
  'a day with four relations': { $limit: 10_000, $eager },
  'the day alone': { $limit: 10_000 },
  'how many there are': { $limit: 0 },
  'the day of one resident': { residentId, $eager },
}))
  for (const turn of ['first', 'then'])
    await timed(`${name}, ${turn}`, () => client!.find('medication-tasks', { scheduledFor, ...query }));
await server.stop();
// `dirname` gives the temporary folder, so files beside the database go too.
rmSync(dirname(env.DATABASE), { recursive: true });
