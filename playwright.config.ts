import { availableParallelism } from 'node:os';
import { defineConfig } from '@playwright/test';
import { browserOptions } from './tools/chromium.mjs';

// As for the logic tests: the journeys, their browsers and the practice office are ten hours ahead of UTC.
process.env.TZ = 'Australia/Brisbane';

export default defineConfig({
  testDir: 'tests',
  testMatch: '*.spec.ts',
  globalSetup: './tests/support/globalSetup.ts',
  fullyParallel: true,
  workers: Math.min(5, availableParallelism()),
  // A busy machine must not hold a change back; a journey that needed its second try is listed as flaky.
  retries: process.env.CI ? 2 : 0,
  // A change that breaks much is told soon.
  maxFailures: 5,
  // How long something takes says how busy the machine is: only an app that hangs reaches these limits.
  timeout: 600_000,
  expect: { timeout: 60_000, toPass: { timeout: 60_000 } },
  reporter: [['list']],
  use: {
    actionTimeout: 60_000,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    // Browsers translate busy code again, the database engine's above all, so that it runs faster. Journeys end before that
    // pays off.
    launchOptions: browserOptions('--js-flags=--liftoff-only --no-turbofan'),
    screenshot: 'only-on-failure',
  },
});
