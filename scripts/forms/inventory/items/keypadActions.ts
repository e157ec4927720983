import { titleWithItem } from '#core/condition/draft';
import { calc } from '#core/toolkit/keypad/calc';
import { checkLimit } from '#core/view/dialogs/limits';
import { toInteger } from '#records/items/adding/itemFigures';
import {
  createQuantityChange,
  createVolumeChange,
  createVolumeIncrease,
  volumeInUserUnit,
} from '#records/items/packing/figures';
import { splitIntoParts } from '#records/items/packing/parts';
import { isVoided } from '#records/items/voided';
import { getSetting } from '#session/codes';
import { varcheck } from '#values/varcheck';
import { addCopies } from '../adding/addLines';
import { lines } from '../state/lines';
import { inventoryState } from '../state/screen';
import { changeLines } from './changeLines';

/** Nothing for a cancel, and for what is no number. */
async function askNumber(id: number, title: string, init: string): Promise<string | undefined> {
  const entered = await calc.openCalc({ title: titleWithItem(title, lines.get(id)), init });
  return varcheck.isNum(entered) ? entered : undefined;
}

export async function askQuantity(id: number): Promise<void> {
  const line = await lines.read(id);
  const entered = line && (await askNumber(id, 'QTY', inventoryState.mode === 'A' ? '1' : line.rcest));
  if (entered && (await checkLimit('pieces', toInteger(entered))))
    await changeLines(id, (stored) => createQuantityChange(stored, entered));
}

export async function askVolume(id: number): Promise<void> {
  const line = await lines.read(id);
  const entered = line && (await askNumber(id, 'VOL', volumeInUserUnit(line)));
  if (entered && (await checkLimit('volume', Number(entered))))
    await changeLines(id, (stored) => createVolumeChange(stored, entered));
}

export async function addVolumeInc(id: number): Promise<void> {
  const { value } = getSetting('InventoryVolumeInc');
  const usual = getSetting('UserVolume').value === 'Feet' ? 3 : 0.1;
  const step = varcheck.isNum(value) ? Number(value) : usual;
  if (!step) return;
  await changeLines(id, (stored) => (isVoided(stored) ? {} : createVolumeIncrease(stored, step)), ['rccube']);
}

export async function askCopies(id: number): Promise<void> {
  const count = toInteger(await askNumber(id, 'Copy Item', '1'));
  if (count && (await checkLimit('lines', count)))
    await addCopies(id, (stored) => ({ copies: Array.from({ length: count }, () => ({ ...stored })) }));
}

/** The line itself becomes the first part. */
export async function askSplit(id: number): Promise<void> {
  const count = toInteger(await askNumber(id, 'Split Item into X Parts?', '1'));
  if (!count || !(await checkLimit('lines', count))) return;
  await addCopies(id, (stored) => {
    const [change, ...others] = isVoided(stored) ? [] : splitIntoParts(stored, count);
    return { change, copies: others.map((part) => ({ ...stored, ...part })) };
  });
}
