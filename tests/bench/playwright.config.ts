import { defineConfig } from '@playwright/test';
import base from '../../playwright.config';
import { browserOptions } from '../../tools/chromium.mjs';

/** Measurements run alone: one after the other, on a machine that does nothing else. */
export default defineConfig(base, {
  testDir: '.',
  testMatch: '*.bench.ts',
  workers: 1,
  globalSetup: [],
  use: { launchOptions: browserOptions() },
  timeout: 300_000,
});
