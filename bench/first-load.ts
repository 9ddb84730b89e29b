/**
 * How long someone with an old phone on a slow line waits for the password field. Start the built app (`npm start`),
 * then `npm run bench:first-load`, with another address than http://127.0.0.1:3030/login behind it if need be.
 */
import { chromium } from '@playwright/test';
import config from '../playwright.config.ts';

const url = process.argv[2] ?? 'http://127.0.0.1:3030/login';
const RUNS = 7;
const slowLine = { offline: false, latency: 150, downloadThroughput: 1.6e6 / 8, uploadThroughput: 750e3 / 8 };

async function timeToField() {
  const browser = await chromium.launch(config.use!.launchOptions);
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Network.emulateNetworkConditions', slowLine);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  await page.goto(url, { waitUntil: 'commit' });
  const shown = await page.waitForFunction(() => {
    const field = document.querySelector('input[type=password]');
    // what stands above it, such as the picture of the start, hides it
    const box = field?.getBoundingClientRect();
    const inSight = box?.width && document.elementFromPoint(box.x + box.width / 2, box.y + box.height / 2) === field;
    return inSight && performance.now();
  });
  const time = Number(await shown.jsonValue());
  await browser.close();
  return time;
}

const times: number[] = [];
for (let run = 0; run < RUNS; run++) times.push(await timeToField());
times.sort((a, b) => a - b);
const [fastest, median, slowest] = [times[0]!, times[RUNS >> 1]!, times.at(-1)!].map(Math.round);
console.log(`The password field is in sight after ${median} ms (median of ${RUNS}; ${fastest} to ${slowest})`);
