/**
 * How long someone with an old phone on a slow line waits for the password field, and for the overview after the tap on
 * "Login". Start the built app (`npm start`), then `npm run bench:first-load`, with another address than
 * http://127.0.0.1:3030 behind it if need be.
 */
import { chromium } from '@playwright/test';
import config from '../playwright.config.ts';

const url = process.argv[2] ?? 'http://127.0.0.1:3030';
const RUNS = 7;
/** What an email address and a password take to type. The overview's code loads meanwhile. */
const TYPING = 8000;
const slowLine = { offline: false, latency: 150, downloadThroughput: 1.6e6 / 8, uploadThroughput: 750e3 / 8 };

async function timesOfOne() {
  const browser = await chromium.launch(config.use!.launchOptions);
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Network.emulateNetworkConditions', slowLine);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  await page.goto(`${url}/login`, { waitUntil: 'commit' });
  const shown = await page.waitForFunction(() => {
    const field = document.querySelector<HTMLInputElement>('input[type=password]');
    // what stands above it, such as the picture of the start, hides it
    const box = field?.getBoundingClientRect();
    const inSight = box?.width && document.elementFromPoint(box.x + box.width / 2, box.y + box.height / 2) === field;
    return inSight && performance.now();
  });
  const field = Number(await shown.jsonValue());
  await page.getByLabel('Email').fill('caregiver@example.org');
  await page.getByLabel('Password', { exact: true }).fill('Verimo-demo-1');
  await page.waitForTimeout(TYPING);
  await page.evaluate(() => addEventListener('click', () => performance.mark('tap'), { capture: true, once: true }));
  await page.getByRole('button', { name: 'Login' }).click();
  const opened = await page.waitForFunction(() => {
    const heading = [...document.querySelectorAll('h1')].some(({ textContent }) => textContent.trim() === 'Overview');
    return heading && performance.now() - performance.getEntriesByName('tap')[0]!.startTime;
  });
  const overview = Number(await opened.jsonValue());
  await browser.close();
  return { field, overview };
}

const runs: Awaited<ReturnType<typeof timesOfOne>>[] = [];
for (let run = 0; run < RUNS; run++) runs.push(await timesOfOne());
for (const [what, key] of [
  ['The password field is in sight', 'field'],
  ['The overview is open', 'overview'],
] as const) {
  const times = runs.map((run) => Math.round(run[key])).sort((a, b) => a - b);
  console.log(`${what} after ${times[RUNS >> 1]} ms (median of ${RUNS}; ${times[0]} to ${times.at(-1)})`);
}
