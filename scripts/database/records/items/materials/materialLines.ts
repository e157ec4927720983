import type { SaveRow } from '#database/database';
import type { JobLine } from '#database/rows';
import { getBuffer, getParameter } from '#session/codes';
import { current } from '#session/current';
import { varcheck } from '#values/varcheck';
import { type LineValues, PRICE_PENDING } from '../adding/itemValues';
import { createNewItem } from '../adding/newItem';
import { keepTextIfEqual, recalculatePrice } from './quantities';
import type { MaterialTotal } from './sumMaterials';

/** The crew or the office enters all other columns of a material. */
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

export interface RebuildOptions {
  job: string;
  /** The day on which the job is packed, as the column `rcdate` stores it. */
  date: string;
  shouldSend: boolean;
  shouldKeepUsedQuantities: boolean;
}

const canEditCalculatedMaterials = (): boolean => ['Y', 'A'].includes(getParameter('EditAutoPacking').toUpperCase());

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
    // The server may send "0.00" if there is no price.
    rcactrate: Number(existingRate) ? existingRate : '',
    rcprice: existingLine?.rcprice,
    rcdate: canEditCalculatedMaterials() ? existingLine?.rcdate : '',
  };
  return createNewItem(source, { rp: options.job, date: options.date, autocreate: 'Y' }, current.removal);
}

/** The server may send 4 as "4.00". */
const hasSameQuantities = (line: MaterialLine, { rcest: estimated, rcact: used }: LineValues): boolean =>
  Number(line.rcest) === Number(estimated) && Number(line.rcact) === Number(used);

const updateQuantities = (line: MaterialLine, { rcest: estimated = '0', rcact: used = '0' }: LineValues) => ({
  rcest: keepTextIfEqual(line.rcest, estimated),
  rcact: keepTextIfEqual(line.rcact, used),
});

/** Returns false if the crew has only taken out what was estimated. */
export function isTakenOrReturned(line: Pick<JobLine, 'rcextra' | 'rcunits'>): boolean {
  const { rcextra: extra, rcunits: returned } = line;
  return !!Number(extra) || !!Number(returned);
}

type LineWithQuantities = Pick<JobLine, 'rcautocreate' | 'rcest' | 'rcact' | 'rcextra' | 'rcunits'>;

/** Lists and reports hide unneeded materials, which are only kept because a colleague may be using them. */
export function isMaterialNeeded(line: LineWithQuantities): boolean {
  const { rcest: estimated, rcact: used } = line;
  const isCalculated = line.rcautocreate === 'Y';
  return !isCalculated || !!Number(estimated) || !!Number(used) || isTakenOrReturned(line);
}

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
    // `recalculatePrice` keeps the office's price for the same quantity, and can calculate a new one without a rate.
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
        _isAutomatic: true,
      },
    ];
  });
}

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
        _bypass: !line.rcid,
        _isAutomatic: true,
      },
    ];
  };
