/*
 * Adds what the journey of a move needs to the shared check-off screen: new checks, ticks and
 * missing items, addressed by item number.
 */
import { checkOffScreen } from '../support/checkOff';
import { expect, type Phone } from '../support/phone';
import { field, openTask, tapSave } from './common';

export function checksScreen(phone: Phone) {
  const { tiles, tile, statusIcon, longPress, expectCount } = checkOffScreen(phone);
  const expectMissing = (number: number) => expect(statusIcon(number)).toHaveAccessibleName('Missing');
  return {
    expectCount,
    expectMissing,
    open: () => openTask(phone, 'Check Off'),

    async addCheck(name: string): Promise<void> {
      // The tiles show that the list has loaded before a check is added to it.
      await expect(tiles.first()).toBeVisible();
      await phone.tap('Add Check');
      await field(phone, 'Type').fill(name);
      await tapSave(phone);
    },

    async tick(...numbers: number[]): Promise<void> {
      for (const number of numbers) {
        await tile(number).click();
        // Waiting for the icon makes sure that one tick has taken effect before the next tile is
        // clicked.
        await expect(statusIcon(number)).toHaveAccessibleName('Checked');
      }
    },

    async reportMissing(number: number): Promise<void> {
      await longPress(tile(number));
      await phone.tap('Missing');
      await expectMissing(number);
    },
  };
}
