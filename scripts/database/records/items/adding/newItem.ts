import type { Code } from '#database/rows';
import type { RemovalRow } from '#session/rows';
import { varcheck } from '#values/varcheck';
import { completeDates } from '../itemDates';
import { firstValid, type NewItem, quantitiesOfSource, sizesOfSource } from './itemFigures';
import { defaultPacking, type Packing } from './itemPacking';
import type { InventoryAddWrapper, ItemSource } from './itemRequest';

/** Crew and vehicles go by their own numbers. */
export const hasOwnNumber = ({ ctype }: ItemSource): boolean => ctype === 'Labour' || ctype === 'Vehicle';

const isCounted = ({ ctype }: ItemSource): boolean =>
  ['Furniture', 'Packing', 'Object', 'Vehicle'].includes(String(ctype));

const identity = (from: ItemSource, request: InventoryAddWrapper, job: RemovalRow): NewItem => ({
  inid: firstValid(from.ccode, from.inid),
  ddid: firstValid(request.ddid, 0),
  chid: firstValid(request.chid, 0),
  payid: firstValid(from.payid, request.payid),
  rpidnumber: firstValid(request.rp, request.rpidnumber, job.rnumber),
  rctype: firstValid(request.forceType, from.ctype, from.rctype, 'Furniture'),
  rcdesc: firstValid(from.cdesc),
  rcno: hasOwnNumber(from) ? firstValid(from.cnumber) : '',
  rcunique: crypto.randomUUID(),
  rcsyncstatus: 'A',
  rcinvent: firstValid(request.invent),
  rcautocreate: firstValid(request.autocreate),
  rclinkid: firstValid(request.linkid),
  rcactuals: isCounted(from) ? firstValid(request.estAct) : '',
  rcdiary: firstValid(request.ddid),
  rcbarcode: firstValid(request.barcode),
});

const circumstances = (from: ItemSource, request: InventoryAddWrapper): NewItem => ({
  rcdate: firstValid(from.rcdate, request.date),
  rcto: firstValid(from.rcto, request.dest),
  rcroom: firstValid(from.rcroom, request.room),
  rcorigin: firstValid(from.rcorigin, request.origin),
  rcdestination: firstValid(from.rcdestination, request.destination),
  rccondition: firstValid(from.rccondition, request.condition),
  rcpackshortcut: firstValid(from.rcpackshortcut, request.packMethod),
  rcpacker: firstValid(from.rcpacker, request.packer),
});

const productDetails = (from: ItemSource, request: InventoryAddWrapper): NewItem => ({
  rcspecial: firstValid(from.cspecial),
  rcmake: firstValid(from.cmake),
  rcmodel: firstValid(from.cmodel),
  rcyear: firstValid(from.cyear),
  rcnewproduct: firstValid(request.newProduct),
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
  rcpacktype: firstValid(rcpacktype),
  rcpacktypelist: firstValid(rcpacktypelist),
  rcpackqty: firstValid(rcpackqty),
});

/** The line that a source becomes, but for its running number. */
export function createNewItem(from: ItemSource, request: InventoryAddWrapper, job: RemovalRow): NewItem {
  const row = {
    ...identity(from, request, job),
    ...circumstances(from, request),
    ...quantitiesOfSource(from),
    ...sizesOfSource(from),
    ...productDetails(from, request),
  };
  Object.assign(row, copied(from, row));
  const isEstimate = request.estAct === 'E';
  const packing = isEstimate ? defaultPacking(from as Partial<Code>, job, row.rccube ?? '') : ownPacking(from);
  return Object.assign(row, completeDates(row), packing);
}
