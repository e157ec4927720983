import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { Fields } from '#core/toolkit/editor/field';
import { saveSetting } from '#core/user/settings';
import { choose } from '#core/view/dialogs/actionSheet';
import { remcost } from '#records/items/remcost';
import { setSetting } from '#session/codes';
import { current } from '#session/current';
import { lines } from '../state/lines';
import { inventorySettings } from '../state/screen';
import { selectedPlace, toStoredName } from '../state/selectedPlace';
import { nextLabels } from './numbering';

type Start = Record<'lot' | 'lotNumber' | 'tag' | 'number' | 'barcode', string>;

function fields(): Fields<Start> {
  const [hasLots, hasBarcodes, group, validate] = [
    inventorySettings.hasLots(),
    inventorySettings.hasBarcodes(),
    'Details',
    { req: true },
  ];
  const colours = { title: 'Lot Color', filter: 'Colour', column: 'ccode', line: 'ccode' } as const;
  return [
    hasLots && { text: 'Lot Color', value: 'lot', group, disabled: true, lookup: colours, validate },
    hasLots && { text: 'Lot Number', value: 'lotNumber', validate },
    hasLots && { text: 'Tag', value: 'tag', type: 'number', validate },
    !hasLots && { text: 'Item Number', value: 'number', type: 'number', group, validate },
    !hasLots && hasBarcodes && { text: 'Number', value: 'tag', type: 'number', validate: { req: true, lte: 9999 } },
    hasBarcodes && { text: 'Barcode', value: 'barcode', validate: { req: !inventorySettings.hasBarcodeColumn() } },
  ];
}

/** Lets the user say with which labels he goes on. */
export async function openStartNumbers(): Promise<void> {
  const highest = await lines.write(() =>
    remcost.nextNumber(current.removal.rnumber, toStoredName(selectedPlace.dest)),
  );
  const item: Start = {
    lot: nextLabels.rclot,
    lotNumber: nextLabels.rctag,
    tag: String(nextLabels.tag),
    number: String((highest || 0) + 1),
    barcode: nextLabels.rcbarcode,
  };
  const answer = await dynamicModal.open<Start>({
    title: 'Start Numbers',
    item,
    values: fields(),
    scanColumn: 'barcode',
  });
  if (!answer) return;
  const { lot, lotNumber, tag, number, barcode } = { ...item, ...answer.row };
  Object.assign(nextLabels, { rclot: lot, rctag: lotNumber, rcbarcode: barcode, tag: Number.parseInt(tag, 10) || 1 });
  // The proposed one comes by itself, unless a colleague's piece has it by then.
  nextLabels.startAfter = answer.changedColumns.includes('number') ? (Number.parseInt(number, 10) || 0) - 1 : undefined;
}

export async function chooseAutoNumbering(): Promise<void> {
  const answer = await choose(['Yes', 'No'], 'Auto Numbering');
  if (!answer) return;
  setSetting('UseAutoInventoryNumbers', answer);
  await saveSetting('UseAutoInventoryNumbers');
}
