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

const LARGE = 700;

function readDevice(): void {
  const { width, height } = screen.wholeSize();
  current.deviceSize = Math.min(width, height) >= LARGE ? 'large' : 'small';
}

/** For the login page, which may show before the databases are open. */
export async function readPlatform(): Promise<void> {
  current.platform = { version: await device.version(), platform: device.platform() };
}

/**
 * In this order: a session is restored into the settings, staff and vehicles of the codes, and the day's tasks are
 * made from its menus.
 */
const steps: (() => unknown)[] = [
  setCurrentDefaults,
  sync.load,
  loadCodesAll,
  restoreSession,
  () => remcost.tasks(),
  readDevice,
  resetGeoEvent,
  startGeofences,
];

async function run(): Promise<void> {
  for (const step of steps) {
    try {
      await step();
    } catch (error) {
      // A device that can do less than it should is still of use to the crew.
      database.err('Global')(error);
    }
  }
}

/** Sets up what all screens read: at the start, and again after a full download of the codes. Never rejects. */
export const init = (): Promise<void> => enqueueSessionChange(run);
