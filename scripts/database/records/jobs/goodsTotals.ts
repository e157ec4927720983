import { database } from '#database/database';
import { writePlain } from '#database/writing/write';
import type { Statement } from '#device/sql/sql';
import { storage } from '#device/storage';
import { parameter } from '#session/codes';
import { current } from '#session/current';
import { measures } from '#session/formats/measures';
import { POUNDS } from '#values/units';
import { remcostTable } from '../items/remcostTable';
import { COUNTED_ITEM, UNKNOWN_ITEM } from '../items/standIns';
import { NOT_GOING, VOIDED } from '../items/voided';
import { removalTable } from './removalTable';

/** Whether the company takes a job's weights from its goods as well. */
export const countsWeights = (): boolean => parameter('CalcWeightFromInventory') === 'Y';

const of = (column: string, isActual: boolean, more = ''): string => `total(${column})
  FILTER (WHERE (rcactuals IS 'A') = ${isActual} AND rcto IS NOT '${NOT_GOING}' AND rcdesc IS NOT '${VOIDED}'${more})`;

/** A scanned label of which nobody knows the piece says nothing of how much there is. */
const ofKnown = ` AND rcdesc IS NOT '${UNKNOWN_ITEM}'`;
const hasActual = of('rcest', true, ofKnown);

/** The actual pieces once there are any, else those of the estimate. */
const pieces = `iif(${hasActual}, ${of('rcest', true)}, ${of('rcest', false)})`;

/** Each line counts as its user reads it: in another unit than the company's, it is shown with two decimals. */
function shownVolume(): string {
  const unit = measures.calcVolume(1);
  return unit === '1' ? 'rccubetot' : `(round(rccubetot / ${unit} + 5e-10, 2) * ${unit})`;
}

/** A line that was weighed in the other unit alone counts as it is shown. */
const weight = (column: string, other: string): string => `iif(${column} + 0, ${column}, round(${other}, 2))`;

/** Without the dust of binary fractions. */
const text = (figure: string): string => `rtrim(rtrim(printf('%.9f', ${figure}), '0'), '.')`;

/**
 * Pieces that were only counted when they were checked off have neither volume nor weight. While most of the actual goods
 * have none, their sum says too little, and the estimate's stands; where that has none either, nothing is known.
 */
function known(column: string, shown = column): string {
  const [actual, estimate] = [of(shown, true), of(shown, false)];
  const measured = of('rcest', true, `${ofKnown} AND ${column}`);
  const counted = of('rcest', true, ` AND rcdesc IS '${COUNTED_ITEM}' AND inid IN ('', '0') AND NOT ${column}`);
  const isTold = `${hasActual} AND ${of(column, true)} AND ${measured} >= ${counted}`;
  const figure = text(`iif(${isTold}, ${actual}, ${estimate})`);
  return `iif(${hasActual} AND NOT (${isTold}) AND NOT ${estimate}, NULL, ${figure})`;
}

/**
 * Brings the totals of these jobs up to their goods, in the company's units. The office isn't told of them, so what it
 * sends in their place is older. A job without goods keeps the office's own, and so does one of which only unknown
 * labels were scanned.
 */
export function countGoods(numbers: readonly string[]): Statement {
  const totals = {
    rixpackages: `printf('%.0f', ${pieces})`,
    rmeters: known('rccubetot', shownVolume()),
    ...(countsWeights() && {
      rlbs: known(weight('rclbstotal', `rckgstotal * ${POUNDS}`)),
      rkgs: known(weight('rckgstotal', `rclbstotal / ${POUNDS}`)),
    }),
  };
  const columns = Object.keys(totals).join(', ');
  const selected = Object.entries(totals).map(([column, total]) => `${total} AS ${column}`);
  const counted = Object.keys(totals).map((column) => `ifnull(counted.${column}, Removal.${column})`);
  return {
    sql: `UPDATE Removal SET (${columns}) = (${counted}) FROM (
        SELECT rpidnumber, ${selected} FROM Remcost
        WHERE rpidnumber IN (SELECT value FROM json_each(?)) AND rctype IN ('Furniture', 'Packing') AND rcinvent = 'Y'
        GROUP BY rpidnumber HAVING sum(rcdesc IS NOT '${UNKNOWN_ITEM}')) AS counted
      WHERE rnumber = counted.rpidnumber AND (${Object.keys(totals).map((column) => `Removal.${column}`)}) IS NOT (${counted})`,
    values: [JSON.stringify(numbers)],
  };
}

/** Whether the totals of a job follow from its goods. */
export async function hasGoods(rp: string): Promise<boolean> {
  const filter = { rp, type: 'Furniture,Packing', reminvent: 'Y' };
  return !!(await remcostTable.get(filter, { fields: ['tableID'], limit: 1 })).length;
}

const figures = ['rixpackages', 'rmeters', 'rlbs', 'rkgs'] as const;

type Figures = Partial<Record<(typeof figures)[number], string>>;

/** A job's figures before its goods were counted, and what these came to last. */
interface Noted {
  before: Figures;
  counted: Figures;
}

const keyOf = (tableID: number): string => `uncounted/${current.sync.username}/${tableID}`;

const readFigures = async (tableID: number) =>
  (await removalTable.getByTid(tableID, { fields: ['rnumber', ...figures] }))[0];

/** Once the last of its goods is gone, what was said of the job before holds again, unless the office has said more. */
async function forgetGoods(tableID: number, now: Figures, { before, counted }: Noted): Promise<void> {
  storage.remove(keyOf(tableID));
  const moved = figures.filter((figure) => before[figure] !== counted[figure]);
  if (moved.some((figure) => now[figure] !== counted[figure])) return;
  const cells = Object.fromEntries(moved.map((figure) => [figure, before[figure]]));
  await removalTable.save({ ...cells, tableID, _filled: moved });
}

/** Brings them up to date for the job with this row id. */
export async function storeTotals(tableID: number): Promise<void> {
  const job = await readFigures(tableID);
  if (!job?.rnumber) return;
  const [result] = await writePlain(undefined, [countGoods([job.rnumber])]);
  const isChanged = !!result?.changes;
  if (isChanged) await database.updateLastUpdatedInRemovalTable(tableID);
  const noted: Noted | null = JSON.parse(storage.get(keyOf(tableID)) ?? 'null');
  if (!isChanged && !noted) return;
  if (!isChanged && noted && !(await hasGoods(job.rnumber))) return forgetGoods(tableID, job, noted);
  const counted = await readFigures(tableID);
  storage.set(keyOf(tableID), JSON.stringify({ before: noted?.before ?? job, counted }));
}
