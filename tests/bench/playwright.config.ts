import { defineConfig } from '@playwright/test';
import base from '../../playwright.config';
import { browserOptions } from '../../tools/chromium.mjs';

/** Benches run one after the other, because they would slow each other down. Nothing else should run on the machine. */
export default defineConfig(base, {
  testDir: '.',
  testMatch: '*.bench.ts',
  workers: 1,
  globalSetup: [],
  use: { launchOptions: browserOptions() },
  timeout: 300_000,
});
