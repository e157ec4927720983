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
 * With lots, `lot` and `lotNumber` are the colour and number of the current lot, and `tag` is the number on its next
 * label. Without lots, `number` is the next item number.
 */
type StartNumbers = Record<'lot' | 'lotNumber' | 'tag' | 'number' | 'barcode', string>;

function createFields(): Fields<StartNumbers> {
  const hasLots = inventorySettings.hasLots();
  const hasBarcodes = inventorySettings.hasBarcodes();
  const group = 'Details';
  const validate = { req: true };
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

export async function editStartNumbers(): Promise<void> {
  const highestNumber = await inventoryItems.write(() =>
    remcost.nextNumber(current.removal.rnumber, toStoredPlaceName(selectedPlace.dest)),
  );
  const item: StartNumbers = {
    lot: nextLabels.lotColour,
    lotNumber: nextLabels.lotNumber,
    tag: String(nextLabels.itemNumber),
    number: String((highestNumber || 0) + 1),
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
  // A colleague may use the proposed number first. So unless the user has changed it, the next free number counts.
  const hasEnteredNumber = answer.changedColumns.includes('number');
  nextLabels.numberBeforeStart = hasEnteredNumber ? (Number.parseInt(startNumber, 10) || 0) - 1 : undefined;
}

export async function chooseAutoNumbering(): Promise<void> {
  const answer = await showActionSheet(['Yes', 'No'], 'Auto Numbering');
  if (!answer) return;
  setSetting('UseAutoInventoryNumbers', answer);
  await saveSetting('UseAutoInventoryNumbers');
}
