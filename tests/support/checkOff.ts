import type { Locator } from '@playwright/test';
import { expect, type Phone } from './phone';

/** The Check Off page, on which the crew ticks items as they are carried onto the truck or into the house. */
export function checkOffScreen(phone: Phone) {
  const { page } = phone;
  /** The items, each with its number and an icon for its result. */
  const tiles = page.locator('#checkList .row');
  const tile = (label: string | number) => tiles.filter({ has: page.getByText(String(label), { exact: true }) });
  /** The row of a check, such as "Loading", with its counts. */
  const check = (name: string) => page.locator('#checkListSum .row').filter({ hasText: name });
  return {
    tiles,
    tile,
    check,
    statusIcon: (label: string | number) => tile(label).getByRole('img'),
    /** Waits until a check shows how many items it has found, such as "8 of 35". */
    expectCount: (name: string, count: number, total: number) =>
      expect(check(name).locator('.checkFigures')).toHaveText(new RegExp(`(^|\\s)${count}\\s+of\\s+${total}\\s*$`)),

    /** Keeps the mouse button down until the form of a tile or check opens. */
    async longPress(target: Locator): Promise<void> {
      await target.hover();
      await page.mouse.down();
      await expect(phone.button('Save')).toBeVisible();
      await page.mouse.up();
    },

    /** Opens the page with these settings. With an `entryId`, the user is at work on this diary entry. */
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

    /** Returns the packed items of a job, with their results in all checks. */
    readLines: async (jobNumber: string) =>
      (await phone.appModules()).evaluate(({ remcost }, rp) => remcost.get({ rp, estAct: 'A' }), jobNumber),
  };
}
