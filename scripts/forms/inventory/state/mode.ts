import { storage } from '#device/storage';
import { kindOf } from '#records/diary/visitKind';
import { getSetting } from '#session/codes';
import { current, userKey } from '#session/current';
import { dates } from '#session/formats/dates';
import type { Mode } from './line';
import { screen } from './screen';

type Chosen = Partial<Record<string, Mode>>;

const KEY = 'inventoryModes';
const today = (): string => `${dates.toIso()} ${userKey()}`;

/**
 * What the user has chosen lasts for his day, also where the system ends the app: for the job, by its row id, and for
 * other jobs at which the same is done. A survey after a loading starts as surveys do.
 */
function chosen(): Chosen {
  const { day, modes } = JSON.parse(storage.get(KEY) ?? '{}');
  return day === today() ? modes : {};
}

export function usualMode(): Mode {
  const usual = getSetting('InventoryDefaultType').value === 'Actual' ? 'A' : 'E';
  const modes = chosen();
  return modes[current.removal.tableID] ?? modes[kindOf(current.diary)] ?? usual;
}

export function setMode(mode: Mode): void {
  const modes: Chosen = { ...chosen(), [current.removal.tableID]: mode, [kindOf(current.diary)]: mode };
  storage.set(KEY, JSON.stringify({ day: today(), modes }));
  screen.mode = mode;
}
