import type { SaveRow } from '#database/database';
import type { JobLine } from '#database/rows';
import { getBuffer, getParameter } from '#session/codes';
import { current } from '#session/current';
import { varcheck } from '#values/varcheck';
import { type LineValues, PRICE_PENDING } from '../adding/itemValues';
import { createNewItem } from '../adding/newItem';
import { keepTextIfEqual, recalculatePrice } from './quantities';
import type { MaterialTotal } from './sumMaterials';

/**
 * The columns of a packing material that the app calculates from the inventory. The crew or the office enters all
 * others.
 */
const calculatedColumns = ['rctype', 'rcdesc', 'rcest', 'rcact', 'rcprice', 'rceach', 'rcdate', 'rcdateiso'] as const;

export const materialColumns = [
  'tableID',
  'inid',
  'rcid',
  'rcunique',
  'rcactrate',
  'rcextra',
  'rcout',
  'rcunits',
  ...calculatedColumns,
] as const;

export type MaterialLine = Pick<JobLine, (typeof materialColumns)[number]>;

/** The options for updating the packing materials of a job after its inventory has changed. */
export interface RebuildOptions {
  /** The job number. */
  job: string;
  /** The day on which the job is packed, as the column `rcdate` stores it. */
  date: string;
  /** Whether the changes are sent to the server, because items were added or packed on this device. */
  shouldSend: boolean;
  /** Whether the used quantities stay as they are, because they are only calculated from the actual inventory. */
  shouldKeepUsedQuantities: boolean;
}

/** Whether the crew may edit the materials that are calculated from the inventory. Their dates are then kept. */
const canEditCalculatedMaterials = (): boolean => ['Y', 'A'].includes(getParameter('EditAutoPacking').toUpperCase());

/**
 * Returns the line for a packing material, such as cartons, with the quantities that a job needs. If the job already
 * has a line for this material, the new line has the same price. It also has the same date if the crew may edit it.
 */
function createMaterialLine(
  { code, estimated, actual }: MaterialTotal,
  options: RebuildOptions,
  existingLine?: MaterialLine,
): LineValues {
  const { rcactrate: existingRate, rcact: existingUsedQuantity } = existingLine ?? {};
  const source = {
    ctype: 'Packing',
    ccode: code,
    cdesc: getBuffer('Packing', code).record.cdesc || existingLine?.rcdesc,
    rcest: estimated,
    actual: options.shouldKeepUsedQuantities ? existingUsedQuantity : actual,
    // The price of one piece. The server may send "0.00" if there is none.
    rcactrate: Number(existingRate) ? existingRate : '',
    rcprice: existingLine?.rcprice,
    rcdate: canEditCalculatedMaterials() ? existingLine?.rcdate : '',
  };
  return createNewItem(source, { rp: options.job, date: options.date, autocreate: 'Y' }, current.removal);
}

/** Whether a material already has these estimated and used quantities. The server may send 4 as "4.00". */
const hasSameQuantities = (line: MaterialLine, { rcest: estimated, rcact: used }: LineValues): boolean =>
  Number(line.rcest) === Number(estimated) && Number(line.rcact) === Number(used);

/** Returns the new estimated and used quantities of a material. An unchanged quantity keeps its stored text. */
const updateQuantities = (line: MaterialLine, { rcest: estimated = '0', rcact: used = '0' }: LineValues) => ({
  rcest: keepTextIfEqual(line.rcest, estimated),
  rcact: keepTextIfEqual(line.rcact, used),
});

/** Whether the crew has taken out more of a packing material than was estimated, or has returned some of it. */
export function isTakenOrReturned(line: Pick<JobLine, 'rcextra' | 'rcunits'>): boolean {
  const { rcextra: extra, rcunits: returned } = line;
  return !!Number(extra) || !!Number(returned);
}

type LineWithQuantities = Pick<JobLine, 'rcautocreate' | 'rcest' | 'rcact' | 'rcextra' | 'rcunits'>;

/**
 * Whether a packing material is listed and printed. A material that the app has calculated from the inventory is hidden
 * if no item needs it any more, and the crew hasn't taken any. It isn't deleted, because a colleague may be using it.
 */
export function isMaterialNeeded(line: LineWithQuantities): boolean {
  const { rcest: estimated, rcact: used } = line;
  const isCalculated = line.rcautocreate === 'Y';
  return !isCalculated || !!Number(estimated) || !!Number(used) || isTakenOrReturned(line);
}

/**
 * Returns the rows that have to be saved so that a job has the packing materials that its items need. `totals` are the
 * needed quantities. `linesByCode` are the materials that the job already has. Only the calculated columns of these are
 * updated, so that everything that the crew has entered stays.
 */
export function createMaterialRows(
  totals: readonly MaterialTotal[],
  linesByCode: ReadonlyMap<string, MaterialLine>,
  options: RebuildOptions,
): SaveRow<'Remcost'>[] {
  return totals.flatMap<SaveRow<'Remcost'>>((total) => {
    const line = linesByCode.get(total.code);
    const newLine = createMaterialLine(total, options, line);
    if (!line) return [{ ...newLine, _bypass: !options.shouldSend }]; // with `_bypass`, the row isn't sent
    const quantities = updateQuantities(line, newLine);
    const isSameQuantity = hasSameQuantities(line, newLine);
    // If the office has set a price, calculate the new price from it.
    const shouldRecalculatePrice =
      varcheck.isNum(line.rcprice) &&
      (isSameQuantity || options.shouldKeepUsedQuantities || newLine.rcprice === PRICE_PENDING);
    const price = shouldRecalculatePrice && recalculatePrice(line, quantities);
    const updatedLine = { rceach: line.rceach, ...newLine, ...quantities, ...price };
    const isChanged = calculatedColumns.some((column) => updatedLine[column] !== line[column]);
    const isOnServer = !!line.rcid;
    const isMissingOnServer = options.shouldSend && !isOnServer;
    if (!isChanged && !isMissingOnServer) return [];
    // If the server has the material, always send new quantities. Otherwise the server would send the old ones again.
    const mustSend = !isSameQuantity && isOnServer;
    return [
      {
        ...Object.fromEntries(calculatedColumns.map((column) => [column, updatedLine[column]])),
        tableID: line.tableID,
        _bypass: !options.shouldSend && !mustSend,
        _isAutomatic: true, // doesn't restore a material that a colleague has deleted
      },
    ];
  });
}

/**
 * Returns a function that creates the change of a packing material that no item needs any more. The estimated quantity
 * becomes 0, and so does the used one, unless `shouldKeepUsedQuantities` is set. The quantities that the crew has taken
 * out and returned stay.
 */
export const createUnneededMaterialChange =
  ({ shouldKeepUsedQuantities }: RebuildOptions) =>
  (line: MaterialLine): SaveRow<'Remcost'>[] => {
    // Quantities that are left out become 0.
    const quantities = updateQuantities(line, shouldKeepUsedQuantities ? { rcact: line.rcact } : {});
    if (hasSameQuantities(line, quantities)) return [];
    return [
      {
        ...quantities,
        ...recalculatePrice(line, quantities),
        tableID: line.tableID,
        _bypass: !line.rcid, // the server doesn't have the material, so the change isn't sent
        _isAutomatic: true, // doesn't restore a material that a colleague has deleted
      },
    ];
  };
