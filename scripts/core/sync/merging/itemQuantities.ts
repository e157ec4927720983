import type { Remcost } from '#database/rows';
import { PRICE_PENDING } from '#records/items/adding/itemFigures';
import {
  isPriceFromQuantity,
  materialTypes,
  quantityColumns,
  recalculatePrice,
  reconcileQuantities,
} from '#records/items/materials/quantities';
import { createQuantityChange } from '#records/items/packing/figures';
import { varcheck } from '#values/varcheck';

type Cells = Readonly<Record<string, string>>;

/** One row: as it is on this device, as the office has it, and with what both have changed. */
export interface RowVersions<R = Cells> {
  local: R;
  remote: R;
  merged: R;
  /** The columns that were changed here. */
  editedColumns: ReadonlySet<string>;
}

type Items = RowVersions<Remcost>;

const isMaterial = ({ rcinvent, rctype }: Remcost): boolean =>
  rcinvent !== 'Y' && materialTypes().split(',').includes(rctype);

const isSame = (one: Remcost, other: Remcost): boolean =>
  quantityColumns.every((column) => Number(one[column]) === Number(other[column]));

/** Somebody has entered it here: it isn't what the count costs. */
const isTypedPrice = (line: Remcost): boolean => varcheck.isNum(line.rcprice) && !isPriceFromQuantity(line);

/** Of a material, what was taken out, used and returned hang together. */
const quantitiesOf = ({ local, remote, merged, editedColumns }: Items): Partial<Remcost> =>
  isSame(merged, local) || isSame(merged, remote) ? {} : reconcileQuantities(merged, editedColumns);

/** The office has priced the count that it knew. */
function ofMaterial(items: Items): Partial<Remcost> {
  const { local, remote, merged, editedColumns } = items;
  const quantities = quantitiesOf(items);
  if (editedColumns.has('rcprice') && isTypedPrice(local)) return quantities;
  const priced = remote.rcprice === PRICE_PENDING ? local : remote;
  return { ...quantities, ...recalculatePrice(priced, { ...merged, ...quantities }) };
}

/** Volume, weights, insurance and packing of an inventory line grow with its pieces. */
function ofLine({ local, remote, merged, editedColumns }: Items): Partial<Remcost> {
  const cells = (line: Remcost, isOwn: boolean) =>
    Object.entries(createQuantityChange(line, merged.rcest)).filter(([column]) => editedColumns.has(column) === isOwn);
  return Object.fromEntries([...cells(remote, false), ...cells(local, true)]);
}

/** What follows from quantities that two phones have changed, or counted. */
export function recalculateQuantities(versions: RowVersions, isCounted: boolean): Cells {
  const items = versions as object as Items;
  if (isMaterial(items.merged)) return ofMaterial(items) as Cells;
  return isCounted && items.merged.rcinvent === 'Y' ? (ofLine(items) as Cells) : {};
}
