import { defineConfig } from '@playwright/test';
import base from '../../playwright.config';

/** Measurements run alone: one after the other, on a machine that does nothing else. */
export default defineConfig(base, {
  testDir: '.',
  testIgnore: [],
  testMatch: '*.bench.ts',
  workers: 1,
  globalSetup: [],
  timeout: 300_000,
});
