import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    // a busy machine must not fail a test: only failing ones use up a limit, and nothing here measures time
    testTimeout: 120_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 60_000 } },
    silent: 'passed-only', // many tests cause errors on purpose
  },
});
