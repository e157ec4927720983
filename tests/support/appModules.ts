import type { JSHandle, Page } from '@playwright/test';
import type * as Handle from '../handle';

/**
 * A journey can call the app's modules in the page. Example:
 * `(await appModulesOf(page)).evaluate(({ removal }) => removal.get({}))`.
 */
export const appModulesOf = (page: Page): Promise<JSHandle<typeof Handle>> =>
  page.evaluateHandle((handle) => import(handle) as Promise<typeof Handle>, '/handle.js');
