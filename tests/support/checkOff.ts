/*
 * Gives a journey the locators and actions of the check-off list on one phone. `open` prepares the
 * job, settings and diary entry through the app's own modules before it shows the list, and the
 * locators find their rows only then. `readLines` asks the app's modules instead of the screen.
 */
import type { Locator } from '@playwright/test';
import { expect, type Phone } from './phone';

export function checkOffScreen(phone: Phone) {
  const { page } = phone;
  const tiles = page.locator('#checkList .row');
  const tile = (label: string | number) => tiles.filter({ has: page.getByText(String(label), { exact: true }) });
  const check = (name: string) => page.locator('#checkListSum .row').filter({ hasText: name });
  return {
    tiles,
    tile,
    check,
    statusIcon: (label: string | number) => tile(label).getByRole('img'),
    // The count must stand at the start or after a space: for 2 of 10, the text "12 of 10" doesn't
    // match.
    expectCount: (name: string, count: number, total: number) =>
      expect(check(name).locator('.checkFigures')).toHaveText(new RegExp(`(^|\\s)${count}\\s+of\\s+${total}\\s*$`)),

    // Holds the mouse button down until "Save" appears, so the press lasts as long as the app
    // needs.
    async longPress(target: Locator): Promise<void> {
      await target.hover();
      await page.mouse.down();
      await expect(phone.button('Save')).toBeVisible();
      await page.mouse.up();
    },

    /** With an `entryId`, the user is at work on this diary entry. */
    async open(job: string, settings: Record<string, string> = {}, entryId = ''): Promise<void> {
      await phone.open('home.html', { job });
      await (await phone.appModules()).evaluate(
        async ({ setSetting, diary, remcost, setCurrentDiary, navigate }, options) => {
          for (const [name, value] of Object.entries(options.settings)) setSetting(name, value);
          // The practice job has only its first check, so add the one of the delivery.
          if (!options.entryId) await remcost.saveCheckNames('Loading,Delivery', options.job);
          await setCurrentDiary((await diary.getByMid(options.entryId))[0]?.tableID);
          await navigate.toPage('checkList.html');
        },
        { settings, entryId, job },
      );
      await expect(tiles.first()).toBeVisible();
    },

    readLines: async (jobNumber: string) =>
      (await phone.appModules()).evaluate(({ remcost }, rp) => remcost.get({ rp, estAct: 'A' }), jobNumber),
  };
}
