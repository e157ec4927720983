import { vi } from 'vitest';
import { calc } from '#core/toolkit/keypad/calc';
import { message } from '#core/view/dialogs/message';
import type { JobLine, ReferenceData } from '#database/rows';
import { remcost } from '#records/items/remcost';
import { configureOffice, prepareTestDevice } from '#records/items/remcost.fixture';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import { nextLabels } from '../adding/numbering';
import { clearAdditions } from '../adding/undo';
import { inventoryItems } from '../state/lines';
import { inventoryState } from '../state/screen';

export const packingCodes: Partial<ReferenceData>[] = [
  { ctype: 'Packing', ccode: 'WRAP', cdesc: 'Wrap', ccarton: 'N', cmeters: '0', cpackvolused: '2' },
  { ctype: 'Packing', ccode: 'CTN', cdesc: 'Carton', ccarton: 'Y', cmeters: '0.1' },
  { ctype: 'Packing', ccode: 'CRT', cdesc: 'Crate', cpacktype: 'Crate', ccarton: 'N', cmeters: '0' },
];

type Values = Record<string, string>;

export const configureInventory = (
  settings: Values = {},
  parameters: Values = {},
  codes: Partial<ReferenceData>[] = [],
): void =>
  configureOffice(
    { UserVolume: 'Meters', PreferredMeasure: 'cm', UseAutoInventoryNumbers: 'Yes', ...settings },
    { CF: 'Meters', LinearMeasurement: 'cm', ...parameters },
    [...packingCodes, ...codes],
  );

/** Opens the empty estimate of job 1234. The user answers every question with yes. */
export async function openEmptyInventory(): Promise<void> {
  await inventoryItems.close();
  await prepareTestDevice();
  configureInventory();
  const [tableID = 0] = await removal.save({ rnumber: '1234' });
  current.removal = { ...current.removal, tableID };
  Object.assign(inventoryState, { mode: 'E', isAssetJob: false });
  Object.assign(nextLabels, { lotColour: '', lotNumber: '', barcode: '', itemNumber: 1, numberBeforeStart: undefined });
  clearAdditions();
  vi.spyOn(message, 'confirm').mockResolvedValue(1);
  vi.spyOn(message, 'alert').mockResolvedValue(true);
  await inventoryItems.open();
}

/** Stores an estimated sofa in job 1234, or another item with the given values. */
export async function addItem(item: Partial<JobLine> = {}): Promise<number> {
  const sofa = { rcdesc: 'Sofa', rcactuals: 'E', rcest: '1', rccube: '0.50', rccubetot: '0.50' };
  const [id = 0] = await remcost.save({ rpidnumber: '1234', rctype: 'Furniture', rcinvent: 'Y', ...sofa, ...item });
  await inventoryItems.reload();
  return id;
}

/** Without a text, the user cancels the keypad. */
export const mockKeypad = (entered?: string) => vi.spyOn(calc, 'openCalc').mockResolvedValueOnce(entered);
