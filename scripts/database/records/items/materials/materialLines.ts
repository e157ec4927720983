import type { SaveRow } from '#database/database';
import type { Remcost } from '#database/rows';
import { getBuffer, getParameter } from '#session/codes';
import { current } from '#session/current';
import { varcheck } from '#values/varcheck';
import { type LineValues, PRICE_PENDING } from '../adding/itemValues';
import { createNewItem } from '../adding/newItem';
import { keepTextIfEqual, recalculatePrice } from './quantities';
import type { MaterialTotal } from './sumMaterials';

/**
 * The columns of a material that are calculated from the inventory. All others are entered by the crew or the office.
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

export type MaterialLine = Pick<Remcost, (typeof materialColumns)[number]>;

export interface RebuildOptions {
  job: string;
  /** The day on which the job is packed, as the column `rcdate` stores it. */
  date: string;
  /** Whether the changes are sent to the office, because items were added or packed on this device. */
  shouldSend: boolean;
  /** Whether the used quantities stay as they are, because only the estimated inventory was counted. */
  shouldKeepUsedQuantities: boolean;
}

/**
 * Whether the office lets the crew edit the materials that are calculated from the inventory. Then their date is kept.
 */
const canEditCalculatedMaterials = (): boolean => ['Y', 'A'].includes(getParameter('EditAutoPacking').toUpperCase());

/**
 * Returns the line for a packing material that a job needs, with its quantities. If the material already has a line,
 * its price is taken over, and its date if the crew may edit it.
 */
function createMaterialLine(
  { code, estimated, actual }: MaterialTotal,
  options: RebuildOptions,
  existingLine?: MaterialLine,
): LineValues {
  const source = {
    ctype: 'Packing',
    ccode: code,
    cdesc: getBuffer('Packing', code).record.cdesc || existingLine?.rcdesc,
    rcest: estimated,
    actual: options.shouldKeepUsedQuantities ? existingLine?.rcact : actual,
    // The office may send "0.00" if it has no rate.
    rcactrate: Number(existingLine?.rcactrate) ? existingLine?.rcactrate : '',
    rcprice: existingLine?.rcprice,
    rcdate: canEditCalculatedMaterials() ? existingLine?.rcdate : '',
  };
  return createNewItem(source, { rp: options.job, date: options.date, autocreate: 'Y' }, current.removal);
}

/** Compares the quantities as numbers, because the office may write 4 as "4.00". */
const hasSameQuantities = (line: MaterialLine, { rcest, rcact }: LineValues): boolean =>
  Number(line.rcest) === Number(rcest) && Number(line.rcact) === Number(rcact);

/** Returns the new estimated and used quantities. Each keeps its stored text if the number is the same. */
const updateQuantities = (line: MaterialLine, { rcest = '0', rcact = '0' }: LineValues) => ({
  rcest: keepTextIfEqual(line.rcest, rcest),
  rcact: keepTextIfEqual(line.rcact, rcact),
});

/** Whether the crew has taken out more of a material than was estimated, or has returned some. */
export const isTakenOrReturned = ({ rcextra, rcunits }: Pick<Remcost, 'rcextra' | 'rcunits'>): boolean =>
  !!Number(rcextra) || !!Number(rcunits);

type LineWithQuantities = Pick<Remcost, 'rcautocreate' | 'rcest' | 'rcact' | 'rcextra' | 'rcunits'>;

/**
 * Whether a material is listed and printed. A material that was calculated from the inventory isn't, if no item needs
 * it any more and the crew hasn't taken any. Its line stays stored, because a colleague may be counting it.
 */
export const isMaterialNeeded = (line: LineWithQuantities): boolean =>
  line.rcautocreate !== 'Y' || !!Number(line.rcest) || !!Number(line.rcact) || isTakenOrReturned(line);

/**
 * Returns the rows to save, so that a job's materials agree with what its items need. An existing line of a material is
 * updated, and keeps what the crew has entered in it. `linesByCode` are the existing lines by the codes of their
 * materials.
 */
export function createMaterialRows(
  totals: readonly MaterialTotal[],
  linesByCode: ReadonlyMap<string, MaterialLine>,
  options: RebuildOptions,
): SaveRow<'Remcost'>[] {
  return totals.flatMap<SaveRow<'Remcost'>>((total) => {
    const line = linesByCode.get(total.code);
    const newLine = createMaterialLine(total, options, line);
    if (!line) return [{ ...newLine, _bypass: !options.shouldSend }];
    const quantities = updateQuantities(line, newLine);
    const isSameQuantity = hasSameQuantities(line, newLine);
    // If the office has set a price, the new one is calculated from it.
    const hasPrice =
      varcheck.isNum(line.rcprice) &&
      (isSameQuantity || options.shouldKeepUsedQuantities || newLine.rcprice === PRICE_PENDING);
    const price = hasPrice && recalculatePrice(line, quantities);
    const updatedLine = { rceach: line.rceach, ...newLine, ...quantities, ...price };
    const isChanged = calculatedColumns.some((column) => updatedLine[column] !== line[column]);
    const isMissingInOffice = options.shouldSend && !line.rcid;
    if (!isChanged && !isMissingInOffice) return [];
    // The office has to get new quantities of a line that it has, because it would send the old ones again.
    const mustSend = !isSameQuantity && !!line.rcid;
    return [
      {
        ...Object.fromEntries(calculatedColumns.map((column) => [column, updatedLine[column]])),
        tableID: line.tableID,
        _bypass: !options.shouldSend && !mustSend,
        _isAutomatic: true,
      },
    ];
  });
}

/**
 * Returns a function that creates the change for the line of a material that no item needs any more. It sets the
 * quantities to 0, but keeps what the crew has taken out and returned.
 */
export const createUnneededRow =
  ({ shouldKeepUsedQuantities }: RebuildOptions) =>
  (line: MaterialLine): SaveRow<'Remcost'>[] => {
    const quantities = updateQuantities(line, shouldKeepUsedQuantities ? { rcact: line.rcact } : {});
    if (hasSameQuantities(line, quantities)) return [];
    return [
      {
        ...quantities,
        ...recalculatePrice(line, quantities),
        tableID: line.tableID,
        _bypass: !line.rcid,
        _isAutomatic: true,
      },
    ];
  };
