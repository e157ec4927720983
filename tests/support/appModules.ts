import type { JSHandle, Page } from '@playwright/test';
import type * as Handle from '../handle';

/** The modules of the running app: `(await tavuOn(page)).evaluate(({ removal }) => removal.get({}))`. */
export const appModulesOf = (page: Page): Promise<JSHandle<typeof Handle>> =>
  page.evaluateHandle((handle) => import(handle) as Promise<typeof Handle>, '/handle.js');
