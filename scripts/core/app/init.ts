import { sync } from '#core/sync/sync';
import { restoreSession } from '#core/user/restoreSession';
import { enqueueSessionChange } from '#core/user/session';
import { database } from '#database/database';
import { device } from '#device/device';
import { screen } from '#device/screen';
import { loadCodesAll } from '#records/codes/loadCodes';
import { remcost } from '#records/items/remcost';
import { current, setCurrentDefaults } from '#session/current';
import { resetGeoEvent, startGeofences } from './tracking';

/** A phone is narrower, a tablet isn't. */
const MIN_LARGE_WIDTH = 700;

function detectDeviceSize(): void {
  const { width, height } = screen.wholeSize();
  current.deviceSize = Math.min(width, height) >= MIN_LARGE_WIDTH ? 'large' : 'small';
}

/** This is no step of `initSession`, because the login page shows the version before the databases are open. */
export async function readPlatform(): Promise<void> {
  current.platform = { version: await device.version(), platform: device.platform() };
}

/**
 * The order matters: `restoreSession` needs the reference data, such as staff and settings, and the tasks of the day
 * (`remcost.tasks`) are created from the menus of the signed-in user.
 */
const initSteps: (() => unknown)[] = [
  setCurrentDefaults, // resets the session
  sync.load, // reads when the device last downloaded the reference data
  loadCodesAll,
  restoreSession,
  () => remcost.tasks(),
  detectDeviceSize,
  resetGeoEvent,
  startGeofences,
];

async function runSteps(): Promise<void> {
  for (const step of initSteps) {
    try {
      await step();
    } catch (error) {
      // Continue with the next step, because the crew can still work if one of them fails.
      database.err('Global')(error);
    }
  }
}

/** Is called at the start, on a new day, and after a download of all reference data. Never rejects. */
export const initSession = (): Promise<void> => enqueueSessionChange(runSteps);
