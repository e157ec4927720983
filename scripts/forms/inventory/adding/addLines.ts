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
import { lines } from '../state/lines';
import { inventoryState } from '../state/screen';
import { selectedPlace, toStoredName } from '../state/selectedPlace';
import type { LineWriter } from '../state/writer';
import {
  advanceNumbers,
  findFreeBarcodes,
  getNumberOptions,
  incrementBarcode,
  nextLabels,
  restoreLabels,
} from './numbering';
import { type Addition, recordAddition, recordUserQuantity } from './undo';

declare module '#session/bb' {
  interface BlackboardValues {
    /** The pack methods of the item that was saved last. */
    lastPackMethod: string;
  }
}

declare module '#session/events' {
  interface AppEvents {
    /** Copies or parts of an inventory line are stored; this is the last of them. */
    linesCopied: { id: number };
  }
}

const TOO_LARGE =
  'The maximum number is 9999.\nBrantlow cannot handle numbers greater than 9999.\nPlease change the number, the room, or the destination to continue.';

/** What the screen shows at this moment. Take it at the tap: by the add's turn the user may be in the next room. */
export const getNewLineDefaults = (): InventoryAddWrapper => ({
  rp: current.removal.rnumber,
  estAct: inventoryState.mode,
  room: toStoredName(selectedPlace.room),
  dest: toStoredName(selectedPlace.dest),
  origin: selectedPlace.originAddress,
  destination: selectedPlace.destinationAddress,
  condition: bb.get('defaultCondition'),
  ...(!shouldClearPackMethod() && {
    packMethod: bb.get('defaultPackMethod') || bb.get('lastPackMethod'),
    packer: bb.get('defaultPacker') || bb.get('lastPacker'),
  }),
});

async function checkNumbers(ids: number[]): Promise<void> {
  const [last] = await remcost.getByTid(ids.at(-1), { fields: ['rcno', 'rctype'] });
  if (!last) return;
  advanceNumbers(last);
  if (last.rcno.length > 4) void message.alert(TOO_LARGE, { title: 'Number Too Large' });
}

/**
 * Adds a line for each item, each with a number and a barcode of its own. A `barcode` in the request is the line's, be it
 * none. `split` is the line that the request changes with it.
 */
export async function addLines(
  writer: LineWriter,
  items: readonly ItemSource[],
  request: InventoryAddWrapper,
  split?: Addition['changedLine'],
) {
  const before = { ...nextLabels };
  const isActual = request.estAct === 'A';
  const { barcode, ...rest } = request;
  const barcodes = barcode === undefined ? await findFreeBarcodes(items.length) : [String(barcode)];
  const labelled = items.map((item, at) => ({ ...item, rcbarcode: barcodes[at] }));
  const ids = await writer.add(
    { ...rest, ...(isActual && getNumberOptions(rest)), invent: 'Y', items: labelled },
    { rclot: nextLabels.rclot, rctag: nextLabels.rctag },
  );
  const lastBarcode = barcodes.at(-1);
  // Who scans his numbers no longer takes his labels from the roll in its order.
  if (lastBarcode || request.startNo) nextLabels.rcbarcode = incrementBarcode(lastBarcode ?? '');
  if (isActual) await checkNumbers(ids);
  const used = { ...nextLabels };
  ids.forEach((id, at) => void recordUserQuantity(id, items[at]?.rcest));
  recordAddition({ ids, changedLine: split, restoreLabels: () => restoreLabels(before, used) });
  return ids;
}

/** What belongs to one line alone: its keys at the office, its labels, its photos, and where it was checked off. */
const OWN = /^(tableID|riid|rcid|rcunique|rcsync.*|rcno|rcbarcode|rchasimage|rcmark(?!typeall).*|rcmissing|rcnot.*)$/;
/** What was found of one piece, and of whatever it is split into: where it stands, and how it has arrived. */
const FOUND = /^(rcloc.*|rccurrentcondition)$/;

/** The source of a further piece like this one, or of a part of it. */
export const createCopySource = (copy: Partial<Remcost>, isPart = false): ItemSource => ({
  ...Object.fromEntries(
    Object.entries(copy).filter(([column]) => !OWN.test(column) && (isPart || !FOUND.test(column))),
  ),
  ccost: copy.rcinstotal,
  // It goes by its own number, which may be a registration.
  ...(copy.rctype === 'Vehicle' && { ctype: copy.rctype, cnumber: copy.rcno }),
});

interface Copies {
  copies: readonly Partial<Remcost>[];
  /** What becomes of the line itself. */
  change?: ChangedValues;
}

/** Adds lines that are made from a stored one, beside it. They and the line's own change are stored together, or not at all. */
export async function addCopies(id: number, plan: (stored: Remcost) => Copies): Promise<void> {
  const ids = await lines.write(async (writer) => {
    const [stored] = await writer.read([id]);
    if (!stored) return [];
    const { copies, change } = plan(stored);
    // Asked for as estimates, they would get the catalogue's packing in the place of their own.
    const split = change && { before: stored, change: { ...change, tableID: id } };
    const changes = split ? [split.change] : [];
    const request = { rp: stored.rpidnumber, estAct: modeOf(stored) === 'A' ? 'A' : '', changes };
    const sources = copies.map((copy) => createCopySource(copy, !!change));
    if (!copies.length) await writer.save(changes);
    return copies.length ? addLines(writer, sources, request, split) : [];
  });
  const last = ids.at(-1);
  if (last) events.emit('linesCopied', { id: last });
}

/** A carton is packing itself, and gets none. */
export const toItemSource = (entry: ItemSource): ItemSource =>
  entry.ctype === 'Packing' ? { ...entry, cpacktypelist: '' } : entry;
