import { checkOffOn } from '../support/checkOff';
import { expect, type Phone } from '../support/phone';
import { field, fromTasks, save } from './common';

export function checksOn(phone: Phone) {
  const { tiles, tile, sign, hold, seeCount } = checkOffOn(phone);
  const seeMissing = (number: number) => expect(sign(number)).toHaveAccessibleName('Missing');
  return {
    seeCount,
    seeMissing,
    open: () => fromTasks(phone, 'Check Off'),

    async begin(name: string): Promise<void> {
      await expect(tiles.first()).toBeVisible();
      await phone.tap('Add Check');
      await field(phone, 'Type').fill(name);
      await save(phone);
    },

    async tick(...numbers: number[]): Promise<void> {
      for (const number of numbers) {
        await tile(number).click();
        await expect(sign(number)).toHaveAccessibleName('Checked');
      }
    },

    async reportMissing(number: number): Promise<void> {
      await hold(tile(number));
      await phone.tap('Missing');
      await seeMissing(number);
    },
  };
}
