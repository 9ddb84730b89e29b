/**
 * How long the form for an as-needed dose takes until it can be submitted, and how much it asks the server for that: for a
 * resident who has taken the drug for years. Part of `npm run bench`; uses the last build.
 */
import { chromium } from '@playwright/test';
import { browserOptions } from '../e2e/browser.ts';
import { startServer } from '../server/test/client.ts';

const RUNS = 5;

const server = await startServer({ DEMO_SIZE: 'large', TEST_SWITCHES: 'on' });
await server.fetch('/test/all-read', { method: 'POST' });
const browser = await chromium.launch(browserOptions());
const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
let requests = 0;
page.on('websocket', (socket) =>
  socket.on('framesent', ({ payload }) => {
    if (/\["(find|get)",/.test(`${payload}`)) requests++;
  }),
);
const url = `http://127.0.0.1:${server.port}`;
await page.goto(`${url}/login`);
await page.getByLabel('Email').fill('caregiver@example.org');
await page.getByLabel('Password', { exact: true }).fill('Verimo-demo-1');
await page.getByRole('button', { name: 'Login' }).click();
await page.waitForURL('**/dashboard/overview');

const runs: { time: number; requests: number }[] = [];
for (let run = 0; run < RUNS; run++) {
  await page.goto(`${url}/dashboard/medications/prn`);
  await page.getByRole('button', { name: 'Give PRN' }).click();
  const form = page.locator('vrm-give-prn-form');
  await form.getByLabel('Resident').click();
  await page.getByRole('option', { name: /Harold Lindqvist/ }).click();
  await form.getByLabel('PRN Medication').click();
  const option = page.getByRole('option', { name: /Acetaminophen/ });
  await option.waitFor();
  const before = requests;
  const time = await option.evaluate(async (element: HTMLElement) => {
    const from = performance.now();
    element.click();
    const submit = () => document.querySelector<HTMLButtonElement>('vrm-give-prn-form button[type=submit]')!;
    // it is enabled until the form has noticed the choice
    while (!submit().disabled) await new Promise(requestAnimationFrame);
    while (submit().disabled) await new Promise(requestAnimationFrame);
    return performance.now() - from;
  });
  runs.push({ time, requests: requests - before });
}
const times = runs.map(({ time }) => Math.round(time)).sort((a, b) => a - b);
console.log(
  `"Give PRN" can be submitted after ${times[RUNS >> 1]} ms (median of ${RUNS}), with ${runs[0]!.requests} requests`,
);
await browser.close();
await server.stop();
