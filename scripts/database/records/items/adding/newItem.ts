import type { Code } from '#database/rows';
import type { RemovalRow } from '#session/rows';
import { varcheck } from '#values/varcheck';
import { completeDates } from '../itemDates';
import { defaultPacking, type Packing } from './itemPacking';
import type { InventoryAddWrapper, ItemSource } from './itemRequest';
import { firstNonEmptyText, type LineValues, quantitiesOfSource, sizesOfSource } from './itemValues';

/** Whether the source has a number of its own. Crew members and vehicles do, while items get the next free number. */
export const hasOwnNumber = ({ ctype }: ItemSource): boolean => ctype === 'Labour' || ctype === 'Vehicle';

/** Whether lines of this type are either estimated or actual. */
const isEstimatedOrActual = ({ ctype }: ItemSource): boolean =>
  ['Furniture', 'Packing', 'Object', 'Vehicle'].includes(String(ctype));

/** Returns the columns that say what the new line is, and to which job and diary entry it belongs. */
const createIdentity = (source: ItemSource, request: InventoryAddWrapper, job: RemovalRow): LineValues => ({
  inid: firstNonEmptyText(source.ccode, source.inid),
  ddid: firstNonEmptyText(request.ddid, 0),
  chid: firstNonEmptyText(request.chid, 0),
  payid: firstNonEmptyText(source.payid, request.payid),
  rpidnumber: firstNonEmptyText(request.rp, request.rpidnumber, job.rnumber),
  rctype: firstNonEmptyText(request.forceType, source.ctype, source.rctype, 'Furniture'),
  rcdesc: firstNonEmptyText(source.cdesc),
  rcno: hasOwnNumber(source) ? firstNonEmptyText(source.cnumber) : '',
  rcunique: crypto.randomUUID(),
  rcsyncstatus: 'A',
  rcinvent: firstNonEmptyText(request.invent),
  rcautocreate: firstNonEmptyText(request.autocreate),
  rclinkid: firstNonEmptyText(request.linkid),
  rcactuals: isEstimatedOrActual(source) ? firstNonEmptyText(request.estAct) : '',
  rcdiary: firstNonEmptyText(request.ddid),
  rcbarcode: firstNonEmptyText(request.barcode),
});

/** Returns when, where and by whom the item is packed, and where it goes. */
const createPlaceValues = (source: ItemSource, request: InventoryAddWrapper): LineValues => ({
  rcdate: firstNonEmptyText(source.rcdate, request.date),
  rcto: firstNonEmptyText(source.rcto, request.dest),
  rcroom: firstNonEmptyText(source.rcroom, request.room),
  rcorigin: firstNonEmptyText(source.rcorigin, request.origin),
  rcdestination: firstNonEmptyText(source.rcdestination, request.destination),
  rccondition: firstNonEmptyText(source.rccondition, request.condition),
  rcpackshortcut: firstNonEmptyText(source.rcpackshortcut, request.packMethod),
  rcpacker: firstNonEmptyText(source.rcpacker, request.packer),
});

const createProductDetails = (source: ItemSource, request: InventoryAddWrapper): LineValues => ({
  rcspecial: firstNonEmptyText(source.cspecial),
  rcmake: firstNonEmptyText(source.cmake),
  rcmodel: firstNonEmptyText(source.cmodel),
  rcyear: firstNonEmptyText(source.cyear),
  rcnewproduct: firstNonEmptyText(request.newProduct),
});

/**
 * Returns all other columns of a copied line that the new line doesn't have yet. The office's key (`rcid`) is not
 * copied, because the copy would replace the original in the office.
 */
const copyOtherColumns = (source: ItemSource, newItem: LineValues): LineValues =>
  Object.fromEntries(
    Object.entries(source).filter(
      ([column, value]) =>
        column.startsWith('rc') && column !== 'rcid' && varcheck.isValid(value) && !newItem[column as keyof LineValues],
    ),
  );

const copyPacking = ({ rcpacktype, rcpacktypelist, rcpackqty }: ItemSource): Packing => ({
  rcpacktype: firstNonEmptyText(rcpacktype),
  rcpacktypelist: firstNonEmptyText(rcpacktypelist),
  rcpackqty: firstNonEmptyText(rcpackqty),
});

/**
 * Returns a new line for a job, created from an entry of the catalogue or from a line to copy. It has no item number
 * yet. An estimated item is packed as the catalogue proposes, and an actual one like its source.
 */
export function createNewItem(source: ItemSource, request: InventoryAddWrapper, job: RemovalRow): LineValues {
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
