import { storage } from '#device/storage';
import { isSurvey, kindOf } from '#records/diary/visitKind';
import { remcost } from '#records/items/remcost';
import { getSetting } from '#session/codes';
import { current, userKey } from '#session/current';
import { dates } from '#session/formats/dates';
import type { Mode } from './line';
import { screen } from './screen';

type Chosen = Partial<Record<string, Mode>>;

const KEY = 'inventoryModes';
const today = (): string => `${dates.workDay()} ${userKey()}`;

/**
 * What the user has chosen lasts for his day, also where the system ends the app: for the job, by its row id, and for
 * other jobs at which the same is done. A survey after a loading starts as surveys do.
 */
function chosen(): Chosen {
  const { day, modes } = JSON.parse(storage.get(KEY) ?? '{}');
  return day === today() ? modes : {};
}

async function hasActuals(): Promise<boolean> {
  const conditions = [
    { name: 'rpidnumber', op: 'key', val: current.removal.rnumber },
    { name: 'rcinvent', op: 'eq', val: 'Y' },
    { name: 'rcactuals', op: 'eq', val: 'A' },
    { name: 'rctype', op: 'in', val: ['Furniture', 'Packing'] },
    { name: 'rcautocreate', op: 'neq', val: 'Y' },
  ] as const;
  return (await remcost.get(conditions, { fields: ['tableID'] })).length > 0;
}

/** Once somebody has packed, whoever comes next goes on with his pieces: what was estimated is the survey's. */
export async function usualMode(): Promise<Mode> {
  const modes = chosen();
  const own = modes[current.removal.tableID];
  if (own) return own;
  if (!isSurvey(current.diary) && (await hasActuals())) return 'A';
  return modes[kindOf(current.diary)] ?? (getSetting('InventoryDefaultType').value === 'Actual' ? 'A' : 'E');
}

export function setMode(mode: Mode): void {
  const modes: Chosen = { ...chosen(), [current.removal.tableID]: mode, [kindOf(current.diary)]: mode };
  storage.set(KEY, JSON.stringify({ day: today(), modes }));
  screen.mode = mode;
}
