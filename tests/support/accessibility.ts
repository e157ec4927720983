import type { Page } from '@playwright/test';
import axe from 'axe-core';

/** Returns texts such as "button-name at #save". With `minContrast`, only finds texts with a lower contrast. */
export async function findAccessibilityProblems(page: Page, minContrast?: number): Promise<string[]> {
  // The script has half a megabyte, so add it only once after each start of the app.
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(axe.source);
  const violations = await page.evaluate(async (onlyRule) => {
    const { axe: checker } = window as unknown as { axe: typeof axe };
    // A tab's name doesn't contain the number on its badge, because users of voice control call the tab by its name.
    const rules = { 'label-content-name-mismatch': { enabled: false } };
    const options = { resultTypes: ['violations' as const], rules };
    return (await checker.run(onlyRule ? { ...options, runOnly: onlyRule } : options)).violations;
  }, minContrast && 'color-contrast');
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) => {
      const badNode = nodes.find(({ any }) => !minContrast || any[0]?.data.contrastRatio < minContrast);
      return badNode ? `${id} at ${badNode.target}` : [];
    });
}
