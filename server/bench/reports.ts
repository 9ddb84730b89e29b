/**
 * Measures how much longer a report about all residents of a large facility takes than one about a quarter of them, in
 * processor time: the monthly record that is saved as a template, and all reports with all of their sections.
 * `node server/bench/reports.ts`
 */
import { readFile } from 'node:fs/promises';
import { isMainThread, Worker, workerData } from 'node:worker_threads';
import '../app-files.ts';
import { typeface } from '../records/typeface.ts';
import { startServer } from '../test/client.ts';
import { reportSheets, type Configs } from '../test/report-sheets.ts';

if (isMainThread) await measure();
else await print();

async function measure() {
  const server = await startServer({ DEMO_SIZE: 'large' });
  const [client] = await server.signedIn('admin');
  const [monthly] = (await client!.find('resident-reports')).data;
  for (const [name, template] of Object.entries({
    'The monthly record': { residentReport: monthly },
    'All reports': { setUp: switchOn },
  })) {
    const sheets = await reportSheets(client!, template);
    const quarter = Math.round(sheets.length / 4);
    const [few, all] = [await secondsFor(sheets.slice(0, quarter)), await secondsFor(sheets)];
    console.log(`${name}: ${few.toFixed(1)} s for ${quarter} residents, ${all.toFixed(1)} s for ${sheets.length}`);
    console.log(`${(all / few).toFixed(1)} times as long`);
  }
  await server.stop();
}

function switchOn(configs: Configs = []) {
  for (const config of configs) {
    config.isActive = true;
    switchOn(config.subReports);
  }
}

/** In a worker of its own, as in the app. */
async function secondsFor(sheets: readonly object[]) {
  const from = process.cpuUsage();
  const worker = new Worker(new URL(import.meta.url), { workerData: sheets });
  await new Promise((resolve, reject) => worker.once('exit', resolve).once('error', reject));
  const { user, system } = process.cpuUsage(from);
  return (user + system) / 1e6;
}

async function print() {
  const paper = await import('../../src/features/reports/print/paper.ts');
  const logo = await readFile(new URL('../../src/assets/images/report-logo.png', import.meta.url));
  paper.useFonts(typeface);
  await paper.print(workerData, { time: 'Jan 5, 2026 at 3:05 PM', logo });
}
