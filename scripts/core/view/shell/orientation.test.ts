/*
 * Records the orientations passed to the mocked device function while the setting and the device
 * size change. Signal effects run synchronously, so the list can be compared without waiting.
 */
import { expect, test, vi } from 'vitest';
import { screen } from '#device/screen';
import { fillCodes } from '#session/codes.fixture';
import { current } from '#session/current';
import { blankRow, type ReferenceRow } from '#session/rows';
import { applyOrientationSetting } from './orientation';

test('the screen is locked as the setting says, also after the setting changes, but a small device stays upright', () => {
  const lockedOrientations: unknown[] = [];
  vi.spyOn(screen, 'lockOrientation').mockImplementation(
    async (orientation) => void lockedOrientations.push(orientation),
  );
  const changeSetting = (cvalue: string) =>
    fillCodes([blankRow<ReferenceRow>({ ctype: 'Setting', ccode: 'LockScreenOrientation', cvalue })]);

  applyOrientationSetting();
  current.deviceSize = 'large';
  changeSetting('Landscape');
  changeSetting('Any');
  current.deviceSize = 'small';
  // On a small device, the computed value stays "portrait" whatever the setting says, so this
  // change doesn't run the effect again and adds no fifth entry.
  changeSetting('Landscape');
  expect(lockedOrientations).toEqual(['portrait', 'landscape', undefined, 'portrait']);
});
