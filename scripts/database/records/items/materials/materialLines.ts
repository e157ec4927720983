import type { SaveRow } from '#database/database';
import type { Remcost } from '#database/rows';
import { getBuffer, parameter } from '#session/codes';
import { current } from '#session/current';
import { varcheck } from '#values/varcheck';
import { type NewItem, UNPRICED } from '../adding/itemFigures';
import { newItem } from '../adding/newItem';
import type { PackTotal } from './packTotals';
import { countText, priceFor } from './quantities';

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

export interface Rebuild {
  job: string;
  /** The day for which the job's packing is planned. */
  date: string;
  /** Goods were added or packed on this phone. */
  tellsOffice: boolean;
  /** Only the survey's packing counts, which says nothing of what was used. */
  keepsUsed: boolean;
}

const keepsDate = (): boolean => ['Y', 'A'].includes(parameter('EditAutoPacking').toUpperCase());

function fresh({ code, estimated, actual }: PackTotal, rebuild: Rebuild, line?: MaterialLine): NewItem {
  const source = {
    ctype: 'Packing',
    ccode: code,
    cdesc: getBuffer('Packing', code).record.cdesc || line?.rcdesc,
    rcest: estimated,
    actual: rebuild.keepsUsed ? line?.rcact : actual,
    // Where it has told none, an office may write "0.00": that is no price.
    rcactrate: Number(line?.rcactrate) ? line?.rcactrate : '',
    rcprice: line?.rcprice,
    rcdate: keepsDate() ? line?.rcdate : '',
  };
  return newItem(source, { rp: rebuild.job, date: rebuild.date, autocreate: 'Y' }, current.removal);
}

/** An office may write "4.00". */
const isAsMany = (line: MaterialLine, { rcest, rcact }: NewItem): boolean =>
  Number(line.rcest) === Number(rcest) && Number(line.rcact) === Number(rcact);

const countsOn = (line: MaterialLine, { rcest = '0', rcact = '0' }: NewItem) => ({
  rcest: countText(line.rcest, rcest),
  rcact: countText(line.rcact, rcact),
});

/** The crew has taken some out beside what was planned, or brought some back. */
export const isTaken = ({ rcextra, rcunits }: Pick<Remcost, 'rcextra' | 'rcunits'>): boolean =>
  !!Number(rcextra) || !!Number(rcunits);

type Listed = Pick<Remcost, 'rcautocreate' | 'rcest' | 'rcact' | 'rcextra' | 'rcunits'>;

/** What no goods need any more isn't there, unless some was taken out. Its line stays stored: a colleague may count on it. */
export const isNeeded = (line: Listed): boolean =>
  line.rcautocreate !== 'Y' || !!Number(line.rcest) || !!Number(line.rcact) || isTaken(line);

/**
 * The rows to be written so that a job's materials agree with its inventory. A material that is still needed keeps
 * its line, with what the crew entered there and with the changes that wait to be sent.
 */
export function materialRows(
  totals: readonly PackTotal[],
  lines: ReadonlyMap<string, MaterialLine>,
  rebuild: Rebuild,
): SaveRow<'Remcost'>[] {
  return totals.flatMap<SaveRow<'Remcost'>>((total) => {
    const line = lines.get(total.code);
    const anew = fresh(total, rebuild, line);
    const _bypass = !rebuild.tellsOffice;
    if (!line) return [{ ...anew, _bypass }];
    const counts = countsOn(line, anew);
    const isSame = isAsMany(line, anew);
    // The office's price holds for as long as the quantities that it was given for, and tells what one costs.
    const isPriced = varcheck.isNum(line.rcprice) && (isSame || rebuild.keepsUsed || anew.rcprice === UNPRICED);
    const row = { rceach: line.rceach, ...anew, ...counts, ...(isPriced && priceFor(line, counts)) };
    const isChanged = derived.some((column) => row[column] !== line[column]);
    const isUnknown = rebuild.tellsOffice && !line.rcid;
    const changes = Object.fromEntries(derived.map((column) => [column, row[column]]));
    // A line that the office has would come back from there with the quantities of before.
    const isStale = !isSame && !!line.rcid;
    const telling = { _bypass: _bypass && !isStale, _unasked: true };
    return isChanged || isUnknown ? [{ ...changes, tableID: line.tableID, ...telling }] : [];
  });
}

/** The line of a material that no goods need any more: what was taken out and brought back stays. */
export const unneededRow =
  ({ keepsUsed }: Rebuild) =>
  (line: MaterialLine): SaveRow<'Remcost'>[] => {
    const none = countsOn(line, keepsUsed ? { rcact: line.rcact } : {});
    if (isAsMany(line, none)) return [];
    return [{ ...none, ...priceFor(line, none), tableID: line.tableID, _bypass: !line.rcid, _unasked: true }];
  };
