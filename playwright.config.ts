import { availableParallelism } from 'node:os';
import { defineConfig } from '@playwright/test';
import { browserOptions } from './e2e/browser.ts';

export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  workers: availableParallelism(),
  forbidOnly: !!process.env['CI'],
  retries: process.env['CI'] ? 1 : 0, // the report names what failed once
  reporter: [['list'], ['./e2e/count.ts']],
  timeout: 600_000, // generous limits: only failing tests use them up
  expect: { timeout: 60_000 },
  use: {
    timezoneId: 'Europe/Berlin', // never the facilities' own zone
    contextOptions: { reducedMotion: 'reduce' },
    actionTimeout: 60_000,
    screenshot: 'only-on-failure',
    launchOptions: browserOptions(),
  },
});
