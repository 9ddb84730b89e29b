import { existsSync } from 'node:fs';
import { availableParallelism } from 'node:os';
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

export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  workers: Math.max(1, Math.min(4, Math.floor(availableParallelism() / 2))),
  forbidOnly: !!process.env['CI'],
  retries: 1, // a crowded machine can be too slow once, and the report says so
  reporter: 'list',
  timeout: 90_000,
  expect: { timeout: 15_000 },
  use: {
    timezoneId: 'Europe/Berlin', // never the facilities' own zone
    contextOptions: { reducedMotion: 'reduce' },
    actionTimeout: 15_000,
    screenshot: 'only-on-failure',
    launchOptions: await browser(),
  },
});
