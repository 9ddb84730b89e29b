import { defineConfig } from 'vitest/config';

// a busy machine must not fail a test: nothing here measures time
export default defineConfig({ test: { testTimeout: 60_000, hookTimeout: 60_000 } });
