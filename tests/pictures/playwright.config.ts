/*
 * Runs only the picture scripts, otherwise with the main settings.
 */
import { defineConfig } from '@playwright/test';
import base from '../../playwright.config';

export default defineConfig(base, {
  testDir: '.',
  testMatch: '*.pictures.ts',
  globalSetup: '../support/globalSetup.ts',
});
