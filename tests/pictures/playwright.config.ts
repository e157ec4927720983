import { defineConfig } from '@playwright/test';
import base from '../../playwright.config';

export default defineConfig(base, {
  testDir: '.',
  testIgnore: [],
  testMatch: '*.pictures.ts',
  globalSetup: '../support/prepare.ts',
});
