import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { defineConfig } from '@playwright/test';

/** The browser that `CHROMIUM` names, else one of this machine, else the one that came with the packages. */
async function browser() {
  const installed = (process.env['PATH'] ?? '')
    .split(delimiter)
    .flatMap((folder) => ['chromium', 'chromium-browser', 'google-chrome'].map((name) => join(folder, name)))
    .find((file) => existsSync(file));
  if (process.env['CHROMIUM'] ?? installed) return { executablePath: process.env['CHROMIUM'] ?? installed };
  const { default: packaged } = await import('@sparticuz/chromium');
  return { executablePath: await packaged.executablePath() };
}

const port = Number(process.env['PORT'] ?? 3033);
const baseURL = `http://127.0.0.1:${port}`;

export default defineConfig({
  testDir: 'e2e',
  workers: 1, // all tests share one server, and some of them cut its line
  forbidOnly: !!process.env['CI'],
  retries: 1, // a crowded machine can be too slow once, and the report says so
  reporter: 'list',
  timeout: 90_000,
  expect: { timeout: 15_000 },
  use: {
    baseURL,
    timezoneId: 'Europe/Berlin', // never the facilities' own zone
    contextOptions: { reducedMotion: 'reduce' },
    actionTimeout: 15_000,
    screenshot: 'only-on-failure',
    launchOptions: await browser(),
  },
  webServer: {
    command: 'node server/main.ts',
    url: baseURL,
    env: { PORT: String(port), DATABASE: ':memory:', TEST_SWITCHES: 'on' },
  },
});
