import type { Code } from '#database/rows';
import type { RemovalRow } from '#session/rows';
import { varcheck } from '#values/varcheck';
import { completeDates } from '../itemDates';
import { firstValid, type NewItem, quantitiesOfSource, sizesOfSource } from './itemFigures';
import { defaultPacking, type Packing } from './itemPacking';
import type { InventoryAddWrapper, ItemSource } from './itemRequest';

/** Whether the source has a number of its own. Crew members and vehicles do, while items get the next free number. */
export const hasOwnNumber = ({ ctype }: ItemSource): boolean => ctype === 'Labour' || ctype === 'Vehicle';

/** Whether lines of this type are either estimated or actual. */
const isEstimatedOrActual = ({ ctype }: ItemSource): boolean =>
  ['Furniture', 'Packing', 'Object', 'Vehicle'].includes(String(ctype));

/** Returns the columns that say what the new line is, and to which job and diary entry it belongs. */
const createIdentity = (source: ItemSource, request: InventoryAddWrapper, job: RemovalRow): NewItem => ({
  inid: firstValid(source.ccode, source.inid),
  ddid: firstValid(request.ddid, 0),
  chid: firstValid(request.chid, 0),
  payid: firstValid(source.payid, request.payid),
  rpidnumber: firstValid(request.rp, request.rpidnumber, job.rnumber),
  rctype: firstValid(request.forceType, source.ctype, source.rctype, 'Furniture'),
  rcdesc: firstValid(source.cdesc),
  rcno: hasOwnNumber(source) ? firstValid(source.cnumber) : '',
  rcunique: crypto.randomUUID(),
  rcsyncstatus: 'A',
  rcinvent: firstValid(request.invent),
  rcautocreate: firstValid(request.autocreate),
  rclinkid: firstValid(request.linkid),
  rcactuals: isEstimatedOrActual(source) ? firstValid(request.estAct) : '',
  rcdiary: firstValid(request.ddid),
  rcbarcode: firstValid(request.barcode),
});

/** Returns when, where and by whom the item is packed, and where it goes. */
const createPlaceValues = (source: ItemSource, request: InventoryAddWrapper): NewItem => ({
  rcdate: firstValid(source.rcdate, request.date),
  rcto: firstValid(source.rcto, request.dest),
  rcroom: firstValid(source.rcroom, request.room),
  rcorigin: firstValid(source.rcorigin, request.origin),
  rcdestination: firstValid(source.rcdestination, request.destination),
  rccondition: firstValid(source.rccondition, request.condition),
  rcpackshortcut: firstValid(source.rcpackshortcut, request.packMethod),
  rcpacker: firstValid(source.rcpacker, request.packer),
});

const createProductDetails = (source: ItemSource, request: InventoryAddWrapper): NewItem => ({
  rcspecial: firstValid(source.cspecial),
  rcmake: firstValid(source.cmake),
  rcmodel: firstValid(source.cmodel),
  rcyear: firstValid(source.cyear),
  rcnewproduct: firstValid(request.newProduct),
});

/**
 * Returns all other columns of a copied line that the new line doesn't have yet. The office's key (`rcid`) is not
 * copied, because the copy would replace the original in the office.
 */
const copyOtherColumns = (source: ItemSource, newItem: NewItem): NewItem =>
  Object.fromEntries(
    Object.entries(source).filter(
      ([column, value]) =>
        column.startsWith('rc') && column !== 'rcid' && varcheck.isValid(value) && !newItem[column as keyof NewItem],
    ),
  );

const copyPacking = ({ rcpacktype, rcpacktypelist, rcpackqty }: ItemSource): Packing => ({
  rcpacktype: firstValid(rcpacktype),
  rcpacktypelist: firstValid(rcpacktypelist),
  rcpackqty: firstValid(rcpackqty),
});

/**
 * Returns a new line for a job, created from an entry of the catalogue or from a line to copy. It has no item number
 * yet. An estimated item is packed as the catalogue proposes, and an actual one like its source.
 */
export function createNewItem(source: ItemSource, request: InventoryAddWrapper, job: RemovalRow): NewItem {
  const newItem = {
    ...createIdentity(source, request, job),
    ...createPlaceValues(source, request),
    ...quantitiesOfSource(source),
    ...sizesOfSource(source),
    ...createProductDetails(source, request),
  };
  Object.assign(newItem, copyOtherColumns(source, newItem));
  const isEstimate = request.estAct === 'E';
  const packing = isEstimate ? defaultPacking(source as Partial<Code>, job, newItem.rccube ?? '') : copyPacking(source);
  return Object.assign(newItem, completeDates(newItem), packing);
}
