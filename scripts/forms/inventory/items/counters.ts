import { titled } from '#core/condition/draft';
import { calc } from '#core/toolkit/keypad/calc';
import { isMeant } from '#core/view/layers/limits';
import { whole } from '#records/items/adding/itemFigures';
import { grown, shownVolume, withQuantity, withVolume } from '#records/items/packing/figures';
import { partsOf } from '#records/items/packing/parts';
import { isVoided } from '#records/items/voided';
import { getSetting } from '#session/codes';
import { varcheck } from '#values/varcheck';
import { addCopies } from '../adding/addLines';
import { lines } from '../state/lines';
import { screen } from '../state/screen';
import { changeLines } from './changeLines';

/** Nothing for a cancel, and for what is no number. */
async function askNumber(id: number, title: string, init: string): Promise<string | undefined> {
  const entered = await calc.openCalc({ title: titled(title, lines.get(id)), init });
  return varcheck.isNum(entered) ? entered : undefined;
}

export async function askQuantity(id: number): Promise<void> {
  const line = await lines.read(id);
  const entered = line && (await askNumber(id, 'QTY', screen.mode === 'A' ? '1' : line.rcest));
  if (entered && (await isMeant('pieces', whole(entered))))
    await changeLines(id, (stored) => withQuantity(stored, entered));
}

export async function askVolume(id: number): Promise<void> {
  const line = await lines.read(id);
  const entered = line && (await askNumber(id, 'VOL', shownVolume(line)));
  if (entered && (await isMeant('volume', Number(entered))))
    await changeLines(id, (stored) => withVolume(stored, entered));
}

export async function addVolumeInc(id: number): Promise<void> {
  const { value } = getSetting('InventoryVolumeInc');
  const usual = getSetting('UserVolume').value === 'Feet' ? 3 : 0.1;
  const step = varcheck.isNum(value) ? Number(value) : usual;
  if (!step) return;
  await changeLines(id, (stored) => (isVoided(stored) ? {} : grown(stored, step)), ['rccube']);
}

export async function copyActItem(id: number): Promise<void> {
  const count = whole(await askNumber(id, 'Copy Item', '1'));
  if (count && (await isMeant('lines', count)))
    await addCopies(id, (stored) => ({ copies: Array.from({ length: count }, () => ({ ...stored })) }));
}

/** The line itself becomes the first part. */
export async function breakItem(id: number): Promise<void> {
  const count = whole(await askNumber(id, 'Split Item into X Parts?', '1'));
  if (!count || !(await isMeant('lines', count))) return;
  await addCopies(id, (stored) => {
    const [change, ...others] = isVoided(stored) ? [] : partsOf(stored, count);
    return { change, copies: others.map((part) => ({ ...stored, ...part })) };
  });
}
