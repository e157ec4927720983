import { kindOf } from '#records/diary/visitKind';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import type { Mode } from './line';
import { screen } from './screen';

/**
 * What the user has chosen lasts until he signs out: for the job, by its row id, and for other jobs at which the same
 * is done. A survey after a loading starts as surveys do.
 */
const chosen = new Map<number | string, Mode>();

export function usualMode(): Mode {
  const usual = getSetting('InventoryDefaultType').value === 'Actual' ? 'A' : 'E';
  return chosen.get(current.removal.tableID) ?? chosen.get(kindOf(current.diary)) ?? usual;
}

export function setMode(mode: Mode): void {
  chosen.set(current.removal.tableID, mode).set(kindOf(current.diary), mode);
  screen.mode = mode;
}

export const forgetModes = (): void => chosen.clear();
