import { message } from '#core/view/dialogs/message';
import type { JobLine } from '#database/rows';
import { shouldClearPackMethod } from '#records/items/adding/addItems';
import type { InventoryAddWrapper, ItemSource } from '#records/items/adding/itemRequest';
import { remcost } from '#records/items/remcost';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { events } from '#session/events';
import type { ChangedValues } from '../items/changeLines';
import { modeOf } from '../state/line';
import { inventoryItems } from '../state/lines';
import { inventoryState } from '../state/screen';
import { selectedPlace, toStoredPlaceName } from '../state/selectedPlace';
import type { ItemWriter } from '../state/writer';
import {
  advanceItemNumber,
  findFreeBarcodes,
  getNumberOptions,
  incrementBarcode,
  nextLabels,
  restoreLabels,
} from './numbering';
import { type Addition, recordAddition, recordUserQuantity } from './undo';

declare module '#session/events' {
  interface AppEvents {
    /** The user has copied or split an item. `id` is the last of the new items. */
    linesCopied: { id: number };
  }
}

const NUMBER_TOO_LARGE_TEXT =
  'The maximum number is 9999.\nBrantlow cannot handle numbers greater than 9999.\nPlease change the number, the room, or the destination to continue.';

/** Call this as soon as the user taps. When the item is stored, they may already have selected another room. */
export const getNewItemDefaults = (): InventoryAddWrapper => ({
  rp: current.removal.rnumber,
  estAct: inventoryState.mode,
  room: toStoredPlaceName(selectedPlace.room),
  dest: toStoredPlaceName(selectedPlace.dest), // such as "Store"
  // The kinds of the addresses, such as "Uplift" and "Delivery".
  origin: selectedPlace.originAddress,
  destination: selectedPlace.destinationAddress,
  condition: bb.get('defaultCondition'),
  ...(!shouldClearPackMethod() && {
    packMethod: bb.get('defaultPackMethod') || bb.get('lastPackMethod'),
    packer: bb.get('defaultPacker') || bb.get('lastPacker'),
  }),
});

async function continueNumbering(newIds: number[]): Promise<void> {
  const [lastItem] = await remcost.getByTid(newIds.at(-1), { fields: ['rcno', 'rctype'] });
  if (!lastItem) return;
  const { rcno: lastNumber } = lastItem;
  advanceItemNumber(lastItem);
  if (lastNumber.length > 4) void message.alert(NUMBER_TOO_LARGE_TEXT, { title: 'Number Too Large' });
}

/**
 * A `barcode` in the request is only for a single item, and may be empty. Without it, the items get the next free
 * barcodes of the roll. `splitItem` is the existing item whose parts are added, so that Undo can restore it.
 */
export async function addInventoryItems(
  writer: ItemWriter,
  items: readonly ItemSource[],
  request: InventoryAddWrapper,
  splitItem?: Addition['changedItem'],
) {
  const labelsBefore = { ...nextLabels };
  const isActual = request.estAct === 'A';
  const isNumberScanned = !!request.startNo; // only a scan sets this number
  const { barcode: givenBarcode, ...otherValues } = request;
  const barcodes = givenBarcode === undefined ? await findFreeBarcodes(items.length) : [String(givenBarcode)];
  const itemsWithBarcodes = items.map((item, index) => ({ ...item, rcbarcode: barcodes[index] }));
  const numberOptions = isActual ? getNumberOptions(otherValues) : {};
  const currentLot = { rclot: nextLabels.lotColour, rctag: nextLabels.lotNumber };
  const newIds = await writer.add(
    { ...otherValues, ...numberOptions, invent: 'Y', items: itemsWithBarcodes },
    currentLot,
  );
  const lastBarcode = barcodes.at(-1);
  // After a scanned number, the next barcode is unknown, because the user no longer takes the labels in order.
  if (lastBarcode || isNumberScanned) nextLabels.barcode = incrementBarcode(lastBarcode ?? '');
  if (isActual) await continueNumbering(newIds);
  const labelsAfter = { ...nextLabels };
  for (const [index, id] of newIds.entries()) {
    const { rcest: quantity } = items[index] ?? {};
    recordUserQuantity(id, quantity);
  }
  recordAddition({
    newItemIds: newIds,
    changedItem: splitItem,
    restoreLabels: () => restoreLabels(labelsBefore, labelsAfter),
  });
  return newIds;
}

/**
 * Keys, labels, photos and the results of checks, such as `rcmarkoff1`, are never copied to another item. The names of
 * the job's checks (`rcmarktypeall`) are copied.
 */
const UNIQUE_COLUMNS =
  /^(tableID|riid|rcid|rcunique|rcsync.*|rcno|rcbarcode|rchasimage|rcmark(?!typeall).*|rcmissing|rcnot.*)$/;
/** The parts of a split item get its location, and its condition at the destination. A copy doesn't. */
const COLUMNS_ONLY_FOR_PARTS = /^(rcloc.*|rccurrentcondition)$/;

export function createCopySource(original: Partial<JobLine>, { isPart = false } = {}): ItemSource {
  const { rcinstotal: insuredValue, rctype: type, rcno: itemNumber } = original;
  const isCopied = (column: string) => !UNIQUE_COLUMNS.test(column) && (isPart || !COLUMNS_ONLY_FOR_PARTS.test(column));
  return {
    ...Object.fromEntries(Object.entries(original).filter(([column]) => isCopied(column))),
    ccost: insuredValue, // new items get their insured value from this column of the catalogue
    // A vehicle keeps its number, because it may be the registration.
    ...(type === 'Vehicle' && { ctype: type, cnumber: itemNumber }),
  };
}

interface CopyPlan {
  copies: readonly Partial<JobLine>[];
  /** The new values of the existing item, if it is split. */
  change?: ChangedValues;
}

/** The change of a split item is stored together with its other parts, so that none is lost if the app ends. */
export async function addCopies(id: number, createPlan: (stored: JobLine) => CopyPlan): Promise<void> {
  const newIds = await inventoryItems.write(async (writer) => {
    const [stored] = await writer.read([id]);
    if (!stored) return [];
    const { copies, change } = createPlan(stored);
    const splitItem = change && { before: stored, change: { ...change, tableID: id } };
    const changes = splitItem ? [splitItem.change] : [];
    if (!copies.length) {
      await writer.save(changes);
      return [];
    }
    const sources = copies.map((copy) => createCopySource(copy, { isPart: !!change }));
    const { rpidnumber: jobNumber } = stored;
    const isActual = modeOf(stored) === 'A';
    // Leave out the mode "E" (`estAct`) of an estimated item. Otherwise its copies would get the catalogue's default
    // packing.
    const request = { rp: jobNumber, estAct: isActual ? 'A' : '', changes };
    return addInventoryItems(writer, sources, request, splitItem);
  });
  const lastId = newIds.at(-1);
  if (lastId) events.emit('linesCopied', { id: lastId });
}

/** A carton is packing material itself, so it doesn't get the materials that the catalogue proposes. */
export function toItemSource(entry: ItemSource): ItemSource {
  const isCarton = entry.ctype === 'Packing';
  return isCarton ? { ...entry, cpacktypelist: '' } : entry;
}
