import type { ReferenceData } from '#database/rows';
import type { JobRow } from '#session/rows';
import { varcheck } from '#values/varcheck';
import { completeDates } from '../itemDates';
import { defaultPacking, type Packing } from './itemPacking';
import type { InventoryAddWrapper, ItemSource } from './itemRequest';
import { firstNonEmptyText, type LineValues, quantitiesOfSource, sizesOfSource } from './itemValues';

/**
 * Whether a new line keeps the number of its source. This is so for crew and vehicles. Items get the next free number.
 */
export const hasOwnNumber = ({ ctype: type }: ItemSource): boolean => type === 'Labour' || type === 'Vehicle';

/** Whether lines of this type are either estimated or actual. */
const isEstimatedOrActual = ({ ctype: type }: ItemSource): boolean =>
  ['Furniture', 'Packing', 'Object', 'Vehicle'].includes(String(type));

/**
 * Returns the columns of a new line that identify it: its type and description, and the job and diary entry to which it
 * belongs. `source` is an entry of the catalogue, a person, a vehicle, or a line that is copied.
 */
const createIdentity = (source: ItemSource, request: InventoryAddWrapper, job: JobRow): LineValues => ({
  inid: firstNonEmptyText(source.ccode, source.inid), // the code of the furniture, person or vehicle
  ddid: firstNonEmptyText(request.ddid, 0), // the diary entry
  chid: firstNonEmptyText(request.chid, 0), // the cost option
  payid: firstNonEmptyText(source.payid, request.payid), // the employee
  rpidnumber: firstNonEmptyText(request.rp, request.rpidnumber, job.rnumber), // the job
  rctype: firstNonEmptyText(request.forceType, source.ctype, source.rctype, 'Furniture'),
  rcdesc: firstNonEmptyText(source.cdesc), // the description, or an empty text
  rcno: hasOwnNumber(source) ? firstNonEmptyText(source.cnumber) : '',
  rcunique: crypto.randomUUID(),
  rcsyncstatus: 'A', // added on this device
  rcinvent: firstNonEmptyText(request.invent),
  rcautocreate: firstNonEmptyText(request.autocreate),
  rclinkid: firstNonEmptyText(request.linkid),
  rcactuals: isEstimatedOrActual(source) ? firstNonEmptyText(request.estAct) : '', // "A" for actual, "E" for estimated
  rcdiary: firstNonEmptyText(request.ddid), // the diary entries at which the item is listed
  rcbarcode: firstNonEmptyText(request.barcode),
});

/** Returns the columns with the date, the room, the destination and the packer of a new item. */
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
 * Returns the columns of a copied line that the new line doesn't have yet. The server's key (`rcid`) is not copied,
 * because the server would otherwise replace the original line with the new one.
 */
const copyMissingColumns = (source: ItemSource, newItem: LineValues): LineValues =>
  Object.fromEntries(
    Object.entries(source).filter(
      ([column, value]) =>
        column.startsWith('rc') && column !== 'rcid' && varcheck.isValid(value) && !newItem[column as keyof LineValues],
    ),
  );

/** Returns the columns with the packing materials of a copied item. */
const copyPacking = ({ rcpacktype, rcpacktypelist, rcpackqty }: ItemSource): Packing => ({
  rcpacktype: firstNonEmptyText(rcpacktype),
  rcpacktypelist: firstNonEmptyText(rcpacktypelist),
  rcpackqty: firstNonEmptyText(rcpackqty),
});

/**
 * Returns a new line for a job, such as an inventory item, but doesn't save it. `source` is an entry of the catalogue,
 * or a line that is copied. The item number is assigned later. An estimated item gets the packing materials that the
 * catalogue proposes, and an actual item gets those of its source.
 */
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
