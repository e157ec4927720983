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

export interface RowVersions<R = ValuesByColumn> {
  local: R;
  remote: R;
  merged: R;
  /**
   * Without the columns in which the server's value was kept. Columns with a combined value are included: if two people
   * have each added 5 boxes to 10, the merged value is 20.
   */
  editedColumns: ReadonlySet<string>;
}

const isPackingMaterial = ({ rcinvent, rctype: type }: JobLine): boolean => {
  const isInventoryItem = rcinvent === 'Y';
  return !isInventoryItem && materialTypes().split(',').includes(type);
};

const hasSameQuantities = (line: JobLine, otherLine: JobLine): boolean =>
  quantityColumns.every((column) => Number(line[column]) === Number(otherLine[column]));

function reconcileMergedQuantities(versions: RowVersions<JobLine>): Partial<JobLine> {
  const { local, remote, merged, editedColumns } = versions;
  const areFromOnePerson = hasSameQuantities(merged, local) || hasSameQuantities(merged, remote);
  return areFromOnePerson ? {} : reconcileQuantities(merged, editedColumns);
}

function recalculateMaterialValues(versions: RowVersions<JobLine>): Partial<JobLine> {
  const { local, remote, merged, editedColumns } = versions;
  const quantities = reconcileMergedQuantities(versions);
  const isLocalPriceTyped = varcheck.isNum(local.rcprice) && !isPriceCalculated(local);
  if (editedColumns.has('rcprice') && isLocalPriceTyped) return quantities;
  // The server's price is for the server's quantity. If the server has no price yet, use the local price and quantity.
  const lineWithPrice = remote.rcprice === PRICE_PENDING ? local : remote;
  return { ...quantities, ...recalculatePrice(lineWithPrice, { ...merged, ...quantities }) };
}

/** A value that the user has edited is calculated from the local row, any other from the server's row. */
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
 * An item of the inventory only needs this if two people have both changed its quantity. Otherwise one of their phones
 * has already calculated the values.
 */
export function recalculateDependentValues(versions: RowVersions, isQuantityCombined: boolean): ValuesByColumn {
  const lineVersions = versions as object as RowVersions<JobLine>;
  const { merged } = lineVersions;
  if (isPackingMaterial(merged)) return recalculateMaterialValues(lineVersions) as ValuesByColumn;
  const isInventoryItem = merged.rcinvent === 'Y';
  return isQuantityCombined && isInventoryItem ? (recalculateItemValues(lineVersions) as ValuesByColumn) : {};
}
