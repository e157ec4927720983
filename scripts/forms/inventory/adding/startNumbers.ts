import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { Fields } from '#core/toolkit/editor/field';
import { saveSetting } from '#core/user/settings';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { remcost } from '#records/items/remcost';
import { setSetting } from '#session/codes';
import { current } from '#session/current';
import { inventoryItems } from '../state/lines';
import { inventorySettings } from '../state/screen';
import { selectedPlace, toStoredPlaceName } from '../state/selectedPlace';
import { nextLabels } from './numbering';

/**
 * What the packer enters in the form "Start Numbers". Labels come in lots: `lot` is the colour of the current lot,
 * `lotNumber` the number of the lot itself, and `tag` the number on its next label. If the company uses no lots,
 * `number` is the next item number. `barcode` is the next barcode.
 */
type StartNumbers = Record<'lot' | 'lotNumber' | 'tag' | 'number' | 'barcode', string>;

/**
 * Returns the fields of the form "Start Numbers", in which packers enter the next labels for items. Some companies use
 * lots of labels, each with a colour and a number. Others use item numbers, with or without barcodes. `text` is the
 * label of a field, and `value` the property of `StartNumbers` that it edits.
 */
function createFields(): Fields<StartNumbers> {
  const hasLots = inventorySettings.hasLots();
  const hasBarcodes = inventorySettings.hasBarcodes();
  const group = 'Details'; // the heading above the fields
  const validate = { req: true }; // the field must not be empty
  const colourLookup = { title: 'Lot Color', filter: 'Colour', column: 'ccode', line: 'ccode' } as const;
  return [
    hasLots && { text: 'Lot Color', value: 'lot', group, disabled: true, lookup: colourLookup, validate },
    hasLots && { text: 'Lot Number', value: 'lotNumber', validate },
    hasLots && { text: 'Tag', value: 'tag', type: 'number', validate },
    !hasLots && { text: 'Item Number', value: 'number', type: 'number', group, validate },
    // This number is only stored. Without lots, new items follow the item number.
    !hasLots && hasBarcodes && { text: 'Number', value: 'tag', type: 'number', validate: { req: true, lte: 9999 } },
    hasBarcodes && { text: 'Barcode', value: 'barcode', validate: { req: !inventorySettings.hasBarcodeColumn() } },
  ];
}

/** Opens the form in which the packer enters the labels for the next new items. */
export async function editStartNumbers(): Promise<void> {
  // In spite of its name, `nextNumber` returns the highest item number in use.
  const highestNumber = await inventoryItems.write(() =>
    remcost.nextNumber(current.removal.rnumber, toStoredPlaceName(selectedPlace.dest)),
  );
  const item: StartNumbers = {
    lot: nextLabels.lotColour,
    lotNumber: nextLabels.lotNumber, // the number of the lot itself
    tag: String(nextLabels.itemNumber), // the number on the next label of this lot
    number: String((highestNumber || 0) + 1), // the next item number, if the company uses no lots
    barcode: nextLabels.barcode,
  };
  const answer = await dynamicModal.open<StartNumbers>({
    title: 'Start Numbers',
    item,
    values: createFields(),
    scanColumn: 'barcode',
  });
  if (!answer) return;
  const { lot, lotNumber, tag: labelNumber, number: startNumber, barcode } = { ...item, ...answer.row };
  Object.assign(nextLabels, { lotColour: lot, lotNumber, barcode, itemNumber: Number.parseInt(labelNumber, 10) || 1 });
  // If the user has kept the proposed number, store no start number. Then the next item gets the next free number, even
  // if a colleague has used the proposed one by then.
  const hasEnteredNumber = answer.changedColumns.includes('number');
  nextLabels.numberBeforeStart = hasEnteredNumber ? (Number.parseInt(startNumber, 10) || 0) - 1 : undefined;
}

/** Lets the user choose whether the app numbers new items automatically. */
export async function chooseAutoNumbering(): Promise<void> {
  const answer = await showActionSheet(['Yes', 'No'], 'Auto Numbering');
  if (!answer) return;
  setSetting('UseAutoInventoryNumbers', answer);
  await saveSetting('UseAutoInventoryNumbers');
}
