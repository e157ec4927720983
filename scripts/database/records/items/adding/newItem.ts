import type { ReferenceData } from '#database/rows';
import type { JobRow } from '#session/rows';
import { varcheck } from '#values/varcheck';
import { completeDates } from '../itemDates';
import { defaultPacking, type Packing } from './itemPacking';
import type { InventoryAddWrapper, ItemSource } from './itemRequest';
import { firstNonEmptyText, type LineValues, quantitiesOfSource, sizesOfSource } from './itemValues';

/** Crew and vehicles keep the number of their source. Items get the next free number. */
export const hasOwnNumber = ({ ctype: type }: ItemSource): boolean => type === 'Labour' || type === 'Vehicle';

const isEstimatedOrActual = ({ ctype: type }: ItemSource): boolean =>
  ['Furniture', 'Packing', 'Object', 'Vehicle'].includes(String(type));

const createIdentity = (source: ItemSource, request: InventoryAddWrapper, job: JobRow): LineValues => ({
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
 * The server's key (`rcid`) is not copied, because the server would otherwise replace the original line with the new
 * one.
 */
const copyMissingColumns = (source: ItemSource, newItem: LineValues): LineValues =>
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

/** Doesn't save the line. `addJobItems` also assigns the item number. */
export function createNewItem(source: ItemSource, request: InventoryAddWrapper, job: JobRow): LineValues {
  const newItem = {
    ...createIdentity(source, request, job),
    ...createPlaceValues(source, request),
    ...quantitiesOfSource(source),
    ...sizesOfSource(source),
    ...createProductDetails(source, request),
  };
  Object.assign(newItem, copyMissingColumns(source, newItem));
  const isEstimate = request.estAct === 'E';
  const packing = isEstimate
    ? defaultPacking(source as Partial<ReferenceData>, job, newItem.rccube ?? '')
    : copyPacking(source);
  return Object.assign(newItem, completeDates(newItem), packing);
}
