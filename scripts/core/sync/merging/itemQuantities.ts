import type { Remcost } from '#database/rows';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import {
  isPriceFromQuantity,
  materialTypes,
  quantityColumns,
  recalculatePrice,
  reconcileQuantities,
} from '#records/items/materials/quantities';
import { createQuantityChange } from '#records/items/packing/quantityChanges';
import { varcheck } from '#values/varcheck';

type ValuesByColumn = Readonly<Record<string, string>>;

/** A row in the three versions that are needed to calculate values that follow from others. */
export interface RowVersions<R = ValuesByColumn> {
  /** The row on this device. */
  local: R;
  /** The row at the office. */
  remote: R;
  /** The row with the changes of both. */
  merged: R;
  /** The columns in which the change of this device has been kept. */
  editedColumns: ReadonlySet<string>;
}

const isMaterial = ({ rcinvent, rctype }: Remcost): boolean =>
  rcinvent !== 'Y' && materialTypes().split(',').includes(rctype);

const hasSameQuantities = (line: Remcost, otherLine: Remcost): boolean =>
  quantityColumns.every((column) => Number(line[column]) === Number(otherLine[column]));

/**
 * Returns the quantities of a merged material, such as how many rolls of tape were taken out, used and returned. If
 * they come from two people, they have to be adjusted to each other.
 */
const adjustMaterialQuantities = ({ local, remote, merged, editedColumns }: RowVersions<Remcost>): Partial<Remcost> =>
  hasSameQuantities(merged, local) || hasSameQuantities(merged, remote)
    ? {}
    : reconcileQuantities(merged, editedColumns);

/** Returns the quantities and the price of a merged material. A price that the user has typed stays. */
function recalculateMaterial(versions: RowVersions<Remcost>): Partial<Remcost> {
  const { local, remote, merged, editedColumns } = versions;
  const quantities = adjustMaterialQuantities(versions);
  const isPriceTyped = varcheck.isNum(local.rcprice) && !isPriceFromQuantity(local);
  if (editedColumns.has('rcprice') && isPriceTyped) return quantities;
  // The office's price belongs to the office's quantity, so it is converted to the merged one.
  const pricedLine = remote.rcprice === PRICE_PENDING ? local : remote;
  return { ...quantities, ...recalculatePrice(pricedLine, { ...merged, ...quantities }) };
}

/**
 * Returns what follows from the merged quantity of an item: its total volume and weight, the insured value, and the
 * packing. Each value is calculated from the version of the row from which it comes.
 */
function recalculateItem({ local, remote, merged, editedColumns }: RowVersions<Remcost>): Partial<Remcost> {
  const remoteValues = Object.entries(createQuantityChange(remote, merged.rcest));
  const localValues = Object.entries(createQuantityChange(local, merged.rcest));
  return Object.fromEntries([
    ...remoteValues.filter(([column]) => !editedColumns.has(column)),
    ...localValues.filter(([column]) => editedColumns.has(column)),
  ]);
}

/**
 * Returns the values that follow from the quantity of a merged line. `isQuantityMerged` says that two people have
 * counted an item, so that neither phone has calculated the values for the merged quantity.
 */
export function recalculateQuantities(versions: RowVersions, isQuantityMerged: boolean): ValuesByColumn {
  const lines = versions as object as RowVersions<Remcost>;
  if (isMaterial(lines.merged)) return recalculateMaterial(lines) as ValuesByColumn;
  return isQuantityMerged && lines.merged.rcinvent === 'Y' ? (recalculateItem(lines) as ValuesByColumn) : {};
}
