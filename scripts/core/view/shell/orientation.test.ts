import { expect, test, vi } from 'vitest';
import { screen } from '#device/screen';
import { fillCodes } from '#session/codes.fixture';
import { current } from '#session/current';
import { blankRow, type CodeRow } from '#session/rows';
import { applyOrientationSetting } from './orientation';

test('the screen is held as the setting says, whenever it changes; a small one stands upright', () => {
  const held: unknown[] = [];
  vi.spyOn(screen, 'lockOrientation').mockImplementation(async (orientation) => void held.push(orientation));
  const choose = (cvalue: string) =>
    fillCodes([blankRow<CodeRow>({ ctype: 'Setting', ccode: 'LockScreenOrientation', cvalue })]);

  applyOrientationSetting();
  current.deviceSize = 'large';
  choose('Landscape');
  choose('Any');
  current.deviceSize = 'small';
  choose('Landscape');
  expect(held).toEqual(['portrait', 'landscape', undefined, 'portrait']);
});
