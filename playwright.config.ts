import { availableParallelism } from 'node:os';
import { defineConfig } from '@playwright/test';
import { browserOptions } from './e2e/browser.ts';

export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  workers: availableParallelism(),
  forbidOnly: !!process.env['CI'],
  retries: process.env['CI'] ? 1 : 0, // a crowded machine can be too slow once, and the report says so
  reporter: [['list'], ['./e2e/count.ts']],
  timeout: 90_000,
  expect: { timeout: 15_000 },
  use: {
    timezoneId: 'Europe/Berlin', // never the facilities' own zone
    contextOptions: { reducedMotion: 'reduce' },
    actionTimeout: 15_000,
    screenshot: 'only-on-failure',
    launchOptions: browserOptions(),
  },
});
