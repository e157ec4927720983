import type { Page } from '@playwright/test';
import axe from 'axe-core';

/** What keeps somebody who sees or reaches less from using the page as it stands; with a contrast, only words fainter than that. */
export async function findAccessibilityProblems(page: Page, contrast?: number): Promise<string[]> {
  // Half a megabyte of script: sent once for each start of the app, not for each look at it.
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(axe.source);
  const violations = await page.evaluate(async (runOnly) => {
    const { axe: judge } = window as unknown as { axe: typeof axe };
    // Who speaks to the app calls a tab by its name, not by the number that stands on it.
    const rules = { 'label-content-name-mismatch': { enabled: false } };
    const options = { resultTypes: ['violations' as const], rules };
    return (await judge.run(runOnly ? { ...options, runOnly } : options)).violations;
  }, contrast && 'color-contrast');
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) => {
      const worst = nodes.find(({ any }) => !contrast || any[0]?.data.contrastRatio < contrast);
      return worst ? `${id} at ${worst.target}` : [];
    });
}
