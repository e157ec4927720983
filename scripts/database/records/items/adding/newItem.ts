import type { Code } from '#database/rows';
import type { RemovalRow } from '#session/rows';
import { varcheck } from '#values/varcheck';
import { bothDates } from '../itemDates';
import { first, type NewItem, quantities, sizes } from './itemFigures';
import { type Packing, usualPacking } from './itemPacking';
import type { InventoryAddWrapper, ItemSource } from './itemRequest';

/** Crew and vehicles go by their own numbers. */
export const hasOwnNumber = ({ ctype }: ItemSource): boolean => ctype === 'Labour' || ctype === 'Vehicle';

const isCounted = ({ ctype }: ItemSource): boolean =>
  ['Furniture', 'Packing', 'Object', 'Vehicle'].includes(String(ctype));

const identity = (from: ItemSource, request: InventoryAddWrapper, job: RemovalRow): NewItem => ({
  inid: first(from.ccode, from.inid),
  ddid: first(request.ddid, 0),
  chid: first(request.chid, 0),
  payid: first(from.payid, request.payid),
  rpidnumber: first(request.rp, request.rpidnumber, job.rnumber),
  rctype: first(request.forceType, from.ctype, from.rctype, 'Furniture'),
  rcdesc: first(from.cdesc),
  rcno: hasOwnNumber(from) ? first(from.cnumber) : '',
  rcunique: crypto.randomUUID(),
  rcsyncstatus: 'A',
  rcinvent: first(request.invent),
  rcautocreate: first(request.autocreate),
  rclinkid: first(request.linkid),
  rcactuals: isCounted(from) ? first(request.estAct) : '',
  rcdiary: first(request.ddid),
  rcbarcode: first(request.barcode),
});

const circumstances = (from: ItemSource, request: InventoryAddWrapper): NewItem => ({
  rcdate: first(from.rcdate, request.date),
  rcto: first(from.rcto, request.dest),
  rcroom: first(from.rcroom, request.room),
  rcorigin: first(from.rcorigin, request.origin),
  rcdestination: first(from.rcdestination, request.destination),
  rccondition: first(from.rccondition, request.condition),
  rcpackshortcut: first(from.rcpackshortcut, request.packMethod),
  rcpacker: first(from.rcpacker, request.packer),
});

const productDetails = (from: ItemSource, request: InventoryAddWrapper): NewItem => ({
  rcspecial: first(from.cspecial),
  rcmake: first(from.cmake),
  rcmodel: first(from.cmodel),
  rcyear: first(from.cyear),
  rcnewproduct: first(request.newProduct),
});

/** What a product or a copied line says beyond that. Its key at the office stays its own: by it the copy would replace it there. */
const copied = (from: ItemSource, row: NewItem): NewItem =>
  Object.fromEntries(
    Object.entries(from).filter(
      ([column, value]) =>
        column.startsWith('rc') && column !== 'rcid' && varcheck.isValid(value) && !row[column as keyof NewItem],
    ),
  );

const ownPacking = ({ rcpacktype, rcpacktypelist, rcpackqty }: ItemSource): Packing => ({
  rcpacktype: first(rcpacktype),
  rcpacktypelist: first(rcpacktypelist),
  rcpackqty: first(rcpackqty),
});

/** The line that a source becomes, but for its running number. */
export function newItem(from: ItemSource, request: InventoryAddWrapper, job: RemovalRow): NewItem {
  const row = {
    ...identity(from, request, job),
    ...circumstances(from, request),
    ...quantities(from),
    ...sizes(from),
    ...productDetails(from, request),
  };
  Object.assign(row, copied(from, row));
  const isEstimate = request.estAct === 'E';
  const packing = isEstimate ? usualPacking(from as Partial<Code>, job, row.rccube ?? '') : ownPacking(from);
  return Object.assign(row, bothDates(row), packing);
}
