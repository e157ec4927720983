import { titleWithItem } from '#core/condition/draft';
import { calc } from '#core/toolkit/keypad/calc';
import { checkLimit } from '#core/view/dialogs/limits';
import { toInteger } from '#records/items/adding/itemValues';
import { splitItemIntoParts } from '#records/items/packing/parts';
import {
  createQuantityChange,
  createVolumeChange,
  createVolumeIncrease,
  volumeInUserUnit,
} from '#records/items/packing/quantityChanges';
import { isVoided } from '#records/items/voided';
import { getSetting } from '#session/codes';
import { removeZeroDecimals } from '#values/numbers';
import { varcheck } from '#values/varcheck';
import { addCopies } from '../adding/addLines';
import { inventoryItems } from '../state/lines';
import { inventoryState } from '../state/screen';
import { changeItems } from './changeLines';

async function promptNumber(id: number, title: string, initialValue: string): Promise<string | undefined> {
  const entered = await calc.openCalc({ title: titleWithItem(title, inventoryItems.get(id)), init: initialValue });
  return varcheck.isNum(entered) ? entered : undefined;
}

export async function changeQuantity(id: number): Promise<void> {
  const item = await inventoryItems.read(id);
  const isActual = inventoryState.mode === 'A';
  // "+" would lead from "2.00" to 2.01.
  const entered = item && (await promptNumber(id, 'QTY', isActual ? '1' : removeZeroDecimals(item.rcest)));
  if (entered && (await checkLimit('pieces', toInteger(entered))))
    await changeItems(id, (stored) => createQuantityChange(stored, entered));
}

export async function changeVolume(id: number): Promise<void> {
  const item = await inventoryItems.read(id);
  const entered = item && (await promptNumber(id, 'VOL', volumeInUserUnit(item)));
  if (entered && (await checkLimit('volume', Number(entered))))
    await changeItems(id, (stored) => createVolumeChange(stored, entered));
}

/** Makes an item larger by one step. */
export async function addVolumeInc(id: number): Promise<void> {
  const { value: officeStep } = getSetting('InventoryVolumeInc');
  const defaultStep = getSetting('UserVolume').value === 'Feet' ? 3 : 0.1;
  const step = varcheck.isNum(officeStep) ? Number(officeStep) : defaultStep;
  if (!step) return;
  await changeItems(id, (stored) => (isVoided(stored) ? {} : createVolumeIncrease(stored, step)), ['rccube']);
}

export async function copyItem(id: number): Promise<void> {
  const count = toInteger(await promptNumber(id, 'Copy Item', '1'));
  if (count && (await checkLimit('lines', count)))
    await addCopies(id, (stored) => ({ copies: Array.from({ length: count }, () => ({ ...stored })) }));
}

export async function splitItem(id: number): Promise<void> {
  const count = toInteger(await promptNumber(id, 'Split Item into X Parts?', '1'));
  if (!count || !(await checkLimit('lines', count))) return;
  await addCopies(id, (stored) => {
    const [firstPart, ...otherParts] = isVoided(stored) ? [] : splitItemIntoParts(stored, count);
    return { change: firstPart, copies: otherParts.map((part) => ({ ...stored, ...part })) };
  });
}
