import type { JobLine } from '#database/rows';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import {
  isPriceCalculated,
  materialTypes,
  quantityColumns,
  recalculatePrice,
  reconcileQuantities,
} from '#records/items/materials/quantities';
import { createQuantityChange } from '#records/items/packing/quantityChanges';
import { varcheck } from '#values/varcheck';

type ValuesByColumn = Readonly<Record<string, string>>;

/** The versions of a merged row that are needed to recalculate values such as totals and prices. */
export interface RowVersions<R = ValuesByColumn> {
  /** The row on this device. */
  local: R;
  /** The row on the server. */
  remote: R;
  /** The row with the changes of both people. */
  merged: R;
  /**
   * The columns that the user has edited on this device, except for those in which the server's value was kept. A
   * column with a combined value is included: if two people have each added 5 boxes to 10, the merged value is 20.
   */
  editedColumns: ReadonlySet<string>;
}

/** Whether a line of a job is a packing material, such as tape, and not an item of the inventory. */
const isPackingMaterial = ({ rcinvent, rctype: type }: JobLine): boolean => {
  const isInventoryItem = rcinvent === 'Y';
  return !isInventoryItem && materialTypes().split(',').includes(type);
};

const hasSameQuantities = (line: JobLine, otherLine: JobLine): boolean =>
  quantityColumns.every((column) => Number(line[column]) === Number(otherLine[column]));

/**
 * Makes the quantities of a merged packing material consistent: how many rolls of tape, for example, were taken out of
 * the store, used and returned. This is only needed if the quantities come from two people. Returns the new quantities.
 */
function reconcileMergedQuantities(versions: RowVersions<JobLine>): Partial<JobLine> {
  const { local, remote, merged, editedColumns } = versions;
  const areFromOnePerson = hasSameQuantities(merged, local) || hasSameQuantities(merged, remote);
  return areFromOnePerson ? {} : reconcileQuantities(merged, editedColumns);
}

/**
 * Recalculates the quantities and the price of a packing material after the changes of two people were merged. If the
 * user has typed a price on this device, that price stays.
 */
function recalculateMaterialValues(versions: RowVersions<JobLine>): Partial<JobLine> {
  const { local, remote, merged, editedColumns } = versions;
  const quantities = reconcileMergedQuantities(versions);
  const isLocalPriceTyped = varcheck.isNum(local.rcprice) && !isPriceCalculated(local);
  if (editedColumns.has('rcprice') && isLocalPriceTyped) return quantities;
  // Convert the server's price from the server's quantity to the merged quantity. If the server has no price yet, use
  // the local price and quantity.
  const lineWithPrice = remote.rcprice === PRICE_PENDING ? local : remote;
  return { ...quantities, ...recalculatePrice(lineWithPrice, { ...merged, ...quantities }) };
}

/**
 * Recalculates what depends on the quantity of an inventory item, after two people's changes to this quantity were
 * merged: the total volume and weight, the insured value, and the packing materials. A value that the user has edited
 * on this device is calculated from the local value, any other from the server's value.
 */
function recalculateItemValues({ local, remote, merged, editedColumns }: RowVersions<JobLine>): Partial<JobLine> {
  const { rcest: mergedQuantity } = merged;
  const remoteValues = Object.entries(createQuantityChange(remote, mergedQuantity));
  const localValues = Object.entries(createQuantityChange(local, mergedQuantity));
  return Object.fromEntries([
    ...remoteValues.filter(([column]) => !editedColumns.has(column)),
    ...localValues.filter(([column]) => editedColumns.has(column)),
  ]);
}

/**
 * Recalculates the values of a merged row that depend on its quantity, such as the price. The row is a packing material
 * or an item of the inventory. An item only needs this if two people have both changed its quantity, so that the
 * changes were combined (`isQuantityCombined`). Otherwise one of their phones has already calculated the values.
 */
export function recalculateDependentValues(versions: RowVersions, isQuantityCombined: boolean): ValuesByColumn {
  const lineVersions = versions as object as RowVersions<JobLine>;
  const { merged } = lineVersions;
  if (isPackingMaterial(merged)) return recalculateMaterialValues(lineVersions) as ValuesByColumn;
  const isInventoryItem = merged.rcinvent === 'Y';
  return isQuantityCombined && isInventoryItem ? (recalculateItemValues(lineVersions) as ValuesByColumn) : {};
}
