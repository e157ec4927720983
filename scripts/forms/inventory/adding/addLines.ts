import { message } from '#core/view/dialogs/message';
import type { Remcost } from '#database/rows';
import { shouldClearPackMethod } from '#records/items/adding/addItems';
import type { InventoryAddWrapper, ItemSource } from '#records/items/adding/itemRequest';
import { remcost } from '#records/items/remcost';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { events } from '#session/events';
import type { ChangedValues } from '../items/changeLines';
import { modeOf } from '../state/line';
import { inventoryLines } from '../state/lines';
import { inventoryState } from '../state/screen';
import { selectedPlace, toStoredPlaceName } from '../state/selectedPlace';
import type { LineWriter } from '../state/writer';
import {
  advanceItemNumber,
  findFreeBarcodes,
  getNumberOptions,
  incrementBarcode,
  nextLabels,
  restoreLabels,
} from './numbering';
import { type Addition, recordAddition, recordUserQuantity } from './undo';

declare module '#session/bb' {
  interface BlackboardValues {
    /** The codes of the pack methods of the last saved item. New items get them too. */
    lastPackMethod: string;
  }
}

declare module '#session/events' {
  interface AppEvents {
    /** An inventory line was copied or split. `id` is the last of the new lines. */
    linesCopied: { id: number };
  }
}

const TOO_LARGE =
  'The maximum number is 9999.\nBrantlow cannot handle numbers greater than 9999.\nPlease change the number, the room, or the destination to continue.';

/**
 * Returns the values that new lines get from the screen, such as the selected room. Call it as soon as the user taps,
 * because they may have selected another room by the time when the line is stored.
 */
export const getNewLineDefaults = (): InventoryAddWrapper => ({
  rp: current.removal.rnumber,
  estAct: inventoryState.mode,
  room: toStoredPlaceName(selectedPlace.room),
  dest: toStoredPlaceName(selectedPlace.dest),
  origin: selectedPlace.originAddress,
  destination: selectedPlace.destinationAddress,
  condition: bb.get('defaultCondition'),
  ...(!shouldClearPackMethod() && {
    packMethod: bb.get('defaultPackMethod') || bb.get('lastPackMethod'),
    packer: bb.get('defaultPacker') || bb.get('lastPacker'),
  }),
});

/** Prepares the number for the next line. Warns the user if the last one has more than four digits. */
async function continueNumbering(newIds: number[]): Promise<void> {
  const [lastLine] = await remcost.getByTid(newIds.at(-1), { fields: ['rcno', 'rctype'] });
  if (!lastLine) return;
  advanceItemNumber(lastLine);
  if (lastLine.rcno.length > 4) void message.alert(TOO_LARGE, { title: 'Number Too Large' });
}

/**
 * Adds a line to the inventory for each item, each with its own number and barcode. Returns the IDs of the new lines.
 * If the request has a `barcode`, the line gets this one, even if it is empty. If an existing line is split into the
 * new ones, `splitLine` is needed to undo this.
 */
export async function addLines(
  writer: LineWriter,
  items: readonly ItemSource[],
  request: InventoryAddWrapper,
  splitLine?: Addition['changedLine'],
) {
  const labelsBefore = { ...nextLabels };
  const isActual = request.estAct === 'A';
  const { barcode, ...otherValues } = request;
  const barcodes = barcode === undefined ? await findFreeBarcodes(items.length) : [String(barcode)];
  const itemsWithBarcodes = items.map((item, index) => ({ ...item, rcbarcode: barcodes[index] }));
  const newIds = await writer.add(
    { ...otherValues, ...(isActual && getNumberOptions(otherValues)), invent: 'Y', items: itemsWithBarcodes },
    { rclot: nextLabels.rclot, rctag: nextLabels.rctag },
  );
  const lastBarcode = barcodes.at(-1);
  // After a scanned item number, there is no next barcode: the user no longer takes the labels from the roll in order.
  if (lastBarcode || request.startNo) nextLabels.rcbarcode = incrementBarcode(lastBarcode ?? '');
  if (isActual) await continueNumbering(newIds);
  const labelsAfter = { ...nextLabels };
  newIds.forEach((id, index) => void recordUserQuantity(id, items[index]?.rcest));
  recordAddition({
    newLineIds: newIds,
    changedLine: splitLine,
    restoreLabels: () => restoreLabels(labelsBefore, labelsAfter),
  });
  return newIds;
}

/**
 * Matches the columns that belong to one line only, and that neither a copy nor a part of it gets: its keys at the
 * office, its labels, its photos, and the results of checks, such as `rcmarkoff1`.
 */
const UNIQUE_COLUMNS =
  /^(tableID|riid|rcid|rcunique|rcsync.*|rcno|rcbarcode|rchasimage|rcmark(?!typeall).*|rcmissing|rcnot.*)$/;
/** Matches the location and the condition at the destination. The parts of a split item get them, a copy doesn't. */
const COLUMNS_OF_PARTS = /^(rcloc.*|rccurrentcondition)$/;

/** Returns the source for a new line that is a copy of this line, or a part of it if the line is split. */
export const createCopySource = (line: Partial<Remcost>, isPart = false): ItemSource => ({
  ...Object.fromEntries(
    Object.entries(line).filter(
      ([column]) => !UNIQUE_COLUMNS.test(column) && (isPart || !COLUMNS_OF_PARTS.test(column)),
    ),
  ),
  ccost: line.rcinstotal,
  // A vehicle keeps its number, because it may be the registration.
  ...(line.rctype === 'Vehicle' && { ctype: line.rctype, cnumber: line.rcno }),
});

interface CopyPlan {
  /** The values of the lines to add. */
  copies: readonly Partial<Remcost>[];
  /** What changes in the stored line itself, if it is split. */
  change?: ChangedValues;
}

/**
 * Copies or splits a line of the inventory. `createPlan` gets the stored line and returns the lines to add. They are
 * stored together with the change of the line itself, so that a split item is never half done.
 */
export async function addCopies(id: number, createPlan: (stored: Remcost) => CopyPlan): Promise<void> {
  const newIds = await inventoryLines.write(async (writer) => {
    const [stored] = await writer.read([id]);
    if (!stored) return [];
    const { copies, change } = createPlan(stored);
    const splitLine = change && { before: stored, change: { ...change, tableID: id } };
    const changes = splitLine ? [splitLine.change] : [];
    if (!copies.length) {
      await writer.save(changes);
      return [];
    }
    const sources = copies.map((copy) => createCopySource(copy, !!change));
    // Leave out the mode "E" of an estimated line. Otherwise its copies would get the catalogue's default packing.
    const request = { rp: stored.rpidnumber, estAct: modeOf(stored) === 'A' ? 'A' : '', changes };
    return addLines(writer, sources, request, splitLine);
  });
  const lastId = newIds.at(-1);
  if (lastId) events.emit('linesCopied', { id: lastId });
}

/** Returns the source for a new line. Removes the default packing of cartons, because they are packing themselves. */
export const toItemSource = (entry: ItemSource): ItemSource =>
  entry.ctype === 'Packing' ? { ...entry, cpacktypelist: '' } : entry;
