import type { SaveRow } from '#database/database';
import type { Remcost } from '#database/rows';
import { getBuffer, getParameter } from '#session/codes';
import { current } from '#session/current';
import { varcheck } from '#values/varcheck';
import { type NewItem, PRICE_PENDING } from '../adding/itemFigures';
import { createNewItem } from '../adding/newItem';
import { keepTextIfEqual, recalculatePrice } from './quantities';
import type { MaterialTotal } from './sumMaterials';

/** What the inventory says of a material. All else on its line is the crew's and the office's to say. */
const derived = ['rctype', 'rcdesc', 'rcest', 'rcact', 'rcprice', 'rceach', 'rcdate', 'rcdateiso'] as const;

export const materialColumns = [
  'tableID',
  'inid',
  'rcid',
  'rcunique',
  'rcactrate',
  'rcextra',
  'rcout',
  'rcunits',
  ...derived,
] as const;

export type MaterialLine = Pick<Remcost, (typeof materialColumns)[number]>;

export interface RebuildOptions {
  job: string;
  /** The day for which the job's packing is planned. */
  date: string;
  /** Goods were added or packed on this phone. */
  shouldSend: boolean;
  /** Only the survey's packing counts, which says nothing of what was used. */
  shouldKeepUsed: boolean;
}

const keepsDate = (): boolean => ['Y', 'A'].includes(getParameter('EditAutoPacking').toUpperCase());

function fresh({ code, estimated, actual }: MaterialTotal, rebuild: RebuildOptions, line?: MaterialLine): NewItem {
  const source = {
    ctype: 'Packing',
    ccode: code,
    cdesc: getBuffer('Packing', code).record.cdesc || line?.rcdesc,
    rcest: estimated,
    actual: rebuild.shouldKeepUsed ? line?.rcact : actual,
    // Where it has told none, an office may write "0.00": that is no price.
    rcactrate: Number(line?.rcactrate) ? line?.rcactrate : '',
    rcprice: line?.rcprice,
    rcdate: keepsDate() ? line?.rcdate : '',
  };
  return createNewItem(source, { rp: rebuild.job, date: rebuild.date, autocreate: 'Y' }, current.removal);
}

/** An office may write "4.00". */
const isAsMany = (line: MaterialLine, { rcest, rcact }: NewItem): boolean =>
  Number(line.rcest) === Number(rcest) && Number(line.rcact) === Number(rcact);

const countsOn = (line: MaterialLine, { rcest = '0', rcact = '0' }: NewItem) => ({
  rcest: keepTextIfEqual(line.rcest, rcest),
  rcact: keepTextIfEqual(line.rcact, rcact),
});

/** The crew has taken some out beside what was planned, or brought some back. */
export const isTakenOrReturned = ({ rcextra, rcunits }: Pick<Remcost, 'rcextra' | 'rcunits'>): boolean =>
  !!Number(rcextra) || !!Number(rcunits);

type Listed = Pick<Remcost, 'rcautocreate' | 'rcest' | 'rcact' | 'rcextra' | 'rcunits'>;

/** What no goods need any more isn't there, unless some was taken out. Its line stays stored: a colleague may count on it. */
export const isNeeded = (line: Listed): boolean =>
  line.rcautocreate !== 'Y' || !!Number(line.rcest) || !!Number(line.rcact) || isTakenOrReturned(line);

/**
 * The rows to be written so that a job's materials agree with its inventory. A material that is still needed keeps
 * its line, with what the crew entered there and with the changes that wait to be sent.
 */
export function createMaterialRows(
  totals: readonly MaterialTotal[],
  lines: ReadonlyMap<string, MaterialLine>,
  rebuild: RebuildOptions,
): SaveRow<'Remcost'>[] {
  return totals.flatMap<SaveRow<'Remcost'>>((total) => {
    const line = lines.get(total.code);
    const anew = fresh(total, rebuild, line);
    const _bypass = !rebuild.shouldSend;
    if (!line) return [{ ...anew, _bypass }];
    const counts = countsOn(line, anew);
    const isSame = isAsMany(line, anew);
    // The office's price holds for as long as the quantities that it was given for, and tells what one costs.
    const isPriced =
      varcheck.isNum(line.rcprice) && (isSame || rebuild.shouldKeepUsed || anew.rcprice === PRICE_PENDING);
    const row = { rceach: line.rceach, ...anew, ...counts, ...(isPriced && recalculatePrice(line, counts)) };
    const isChanged = derived.some((column) => row[column] !== line[column]);
    const isUnknown = rebuild.shouldSend && !line.rcid;
    const changes = Object.fromEntries(derived.map((column) => [column, row[column]]));
    // A line that the office has would come back from there with the quantities of before.
    const isStale = !isSame && !!line.rcid;
    const telling = { _bypass: _bypass && !isStale, _isAutomatic: true };
    return isChanged || isUnknown ? [{ ...changes, tableID: line.tableID, ...telling }] : [];
  });
}

/** The line of a material that no goods need any more: what was taken out and brought back stays. */
export const createUnneededRow =
  ({ shouldKeepUsed }: RebuildOptions) =>
  (line: MaterialLine): SaveRow<'Remcost'>[] => {
    const none = countsOn(line, shouldKeepUsed ? { rcact: line.rcact } : {});
    if (isAsMany(line, none)) return [];
    return [
      { ...none, ...recalculatePrice(line, none), tableID: line.tableID, _bypass: !line.rcid, _isAutomatic: true },
    ];
  };
