import type { Locator } from '@playwright/test';
import { expect, type Phone } from './phone';

/** The Check Off page as the one at the ramp sees it. */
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
    expectCount: (name: string, count: number, total: number) =>
      expect(check(name).locator('.checkFigures')).toHaveText(new RegExp(`(^|\\s)${count}\\s+of\\s+${total}\\s*$`)),

    /** Presses until its form opens. */
    async longPress(what: Locator): Promise<void> {
      await what.hover();
      await page.mouse.down();
      await expect(phone.button('Save')).toBeVisible();
      await page.mouse.up();
    },

    async open(job: string, settings: Record<string, string> = {}, ddid = ''): Promise<void> {
      await phone.open('home.html', { job });
      await (await phone.appModules()).evaluate(
        async ({ setSetting, diary, remcost, setCurrentDiary, navigate }, wanted) => {
          for (const [name, value] of Object.entries(wanted.settings)) setSetting(name, value);
          // The practice job is being loaded; here it has arrived.
          if (!wanted.ddid) await remcost.saveCheckNames('Loading,Delivery', wanted.job);
          await setCurrentDiary((await diary.getByMid(wanted.ddid))[0]?.tableID);
          await navigate.toPage('checkList.html');
        },
        { settings, ddid, job },
      );
      await expect(tiles.first()).toBeVisible();
    },

    readLines: async (rp: string) =>
      (await phone.appModules()).evaluate(({ remcost }, rp) => remcost.get({ rp, estAct: 'A' }), rp),
  };
}
