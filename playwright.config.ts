import { availableParallelism } from 'node:os';
import { defineConfig } from '@playwright/test';
import { browserOptions } from './tools/chromium.mjs';

// The same time zone as for the tests without a browser. It also applies to the browsers and the practice office.
process.env.TZ = 'Australia/Brisbane';

export default defineConfig({
  testDir: 'tests',
  testMatch: '*.spec.ts',
  globalSetup: './tests/support/globalSetup.ts',
  fullyParallel: true,
  workers: Math.min(5, availableParallelism()),
  // Repeat a failed test on the build server, because it may only have been busy. Such a test is listed as flaky.
  retries: process.env.CI ? 2 : 0,
  // Stop after 5 failures, so that a change that breaks a lot is reported soon.
  maxFailures: 5,
  // The time limits are long, so that tests don't fail on a busy machine, but only if the app hangs.
  timeout: 600_000,
  expect: { timeout: 60_000, toPass: { timeout: 60_000 } },
  reporter: [['list']],
  use: {
    actionTimeout: 60_000,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    // Switch off the browser's optimising compilers. They take time at the start, mostly for the database engine, and a
    // test ends before that pays off.
    launchOptions: browserOptions('--js-flags=--liftoff-only --no-turbofan'),
    screenshot: 'only-on-failure',
  },
});
