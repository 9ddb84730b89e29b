/**
 * How quickly the list of 150 residents answers to a search and to a filter, and how evenly it scrolls. Start the built
 * app with `DEMO_SIZE=large DATABASE=:memory: npm start`, then `node bench/long-list.ts`, with another address than
 * http://127.0.0.1:3030 behind it if need be.
 */
import { chromium } from '@playwright/test';
import config from '../playwright.config.ts';

const url = process.argv[2] ?? 'http://127.0.0.1:3030';
const RUNS = 7;

const browser = await chromium.launch(config.use!.launchOptions);
const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
await page.goto(`${url}/login`);
await page.getByLabel('Email').fill('admin@example.org');
await page.getByLabel('Password', { exact: true }).fill('Verimo-demo-1');
await page.getByRole('button', { name: 'Login' }).click();
await page.waitForURL('**/dashboard/overview');
await page.goto(`${url}/residents/list`);
const count = page.locator('vrm-residents-list-page [role=status]').first();
await count.waitFor();
// Records that still arrive would take time from the first measurements, so the line has to be
// quiet first.
await page.waitForLoadState('networkidle');

/** From the event to the painted answer. */
const answer = (act: string, value: string) =>
  page.evaluate(
    async ([act, value]) => {
      // Read inside the page, so the way between Playwright and the browser is not counted.
      const from = performance.now();
      if (act === 'type') {
        const field = document.querySelector<HTMLInputElement>('vrm-residents-list-page input[type=search]')!;
        field.value = value!;
        // Setting `value` by script fires no event, so the field's listeners hear of the text only
        // through this one.
        field.dispatchEvent(new Event('input', { bubbles: true }));
      } else {
        const buttons = [...document.querySelectorAll<HTMLElement>('ion-popover button')];
        const status = document.querySelector('vrm-residents-list-page [role=status]')!;
        // Has to be read before the click. The loop below ends only once the text differs, so each
        // filter must lead to another text than the one before it.
        const before = status.textContent;
        buttons.find((button) => button.textContent.trim() === 'FILTER')!.click();
        while (status.textContent === before) await new Promise(requestAnimationFrame);
      }
      // A search waits for nothing but this frame and the task after it, whereas a filter has
      // already waited for its changed text.
      await new Promise(requestAnimationFrame);
      // what comes after the frame has been drawn
      await new Promise((resolve) => setTimeout(resolve));
      return performance.now() - from;
    },
    [act, value] as const,
  );

const times: Record<string, number[]> = { search: [], filter: [] };
for (let run = 0; run < RUNS; run++) {
  // The empty text brings the whole list back, so each run starts alike. Both directions count: 7
  // runs give 14 times.
  for (const typed of ['an', '']) times['search']!.push(await answer('type', typed));
  for (const status of ['Discharged', 'Active']) {
    await page.getByRole('button', { name: 'Filter button' }).click();
    // Opening the popover and choosing the status stay outside the measured time, which starts
    // just before the click on "FILTER".
    await page.getByRole('radio', { name: status, exact: true }).check();
    times['filter']!.push(await answer('filter', status));
    // `answer` takes the first "FILTER" button in any popover, so the old popover has to be gone
    // before the next one opens.
    await page.locator('ion-popover').waitFor({ state: 'detached' });
  }
}

const frames = await page.evaluate(async () => {
  type Content = Element & { getScrollElement(): Promise<Element> };
  const content = document.querySelector<Content>('vrm-residents-list-page ion-content')!;
  // Ionic's `ion-content` scrolls an element inside itself, which it hands out only through this
  // method.
  const scroller = await content.getScrollElement();
  const times: number[] = [];
  // Moves 60 pixels a frame. The height is read anew at each step, so a list that grows while
  // scrolling is still followed to its end.
  for (let last = performance.now(), y = 0; y < scroller.scrollHeight; y += 60) {
    scroller.scrollTop = y;
    // The promise resolves with the frame's own timestamp, so the differences are distances
    // between frames, not between callbacks.
    const now: number = await new Promise(requestAnimationFrame);
    times.push(now - last);
    last = now;
  }
  return times;
});
await browser.close();

const say = (what: string, all: number[]) => {
  all.sort((a, b) => a - b);
  // With an even number of times this is the upper of the two middle ones: of 14, the one at index
  // 7.
  const [fastest, median, slowest] = [all[0]!, all[all.length >> 1]!, all.at(-1)!].map(Math.round);
  console.log(`${what}: ${median} ms (median of ${all.length}; ${fastest} to ${slowest})`);
};
say('A search answers after', times['search']!);
say('A filter answers after', times['filter']!);
say('While scrolling, a frame takes', frames);
