import { database } from '#database/database';
import { writePlain } from '#database/writing/write';
import type { Statement } from '#device/sql/sql';
import { parameter } from '#session/codes';
import { remcostTable } from '../items/remcostTable';
import { VOIDED } from '../items/voided';
import { removalTable } from './removalTable';

/** Whether the company takes a job's weights from its goods as well. */
export const countsWeights = (): boolean => parameter('CalcWeightFromInventory') === 'Y';

const counts = (isActual: boolean): string =>
  `FILTER (WHERE (rcactuals IS 'A') = ${isActual} AND rcto IS NOT 'Not Going' AND rcdesc IS NOT '${VOIDED}')`;

/** The actual goods once there are any, else the estimate. */
const sum = (column: string): string =>
  `iif(total(rcest) ${counts(true)}, total(${column}) ${counts(true)}, total(${column}) ${counts(false)})`;

/** Without the dust of binary fractions. */
const text = (figure: string): string => `rtrim(rtrim(printf('%.9f', ${figure}), '0'), '.')`;

/**
 * Brings the totals of these jobs up to their goods, in the company's units. The office isn't told of them, so what it
 * sends in their place is older. A job without goods keeps the office's own.
 */
export function countGoods(numbers: readonly string[]): Statement {
  const totals = {
    rixpackages: `printf('%.0f', ${sum('rcest')})`,
    rmeters: text(sum('rccubetot')),
    ...(countsWeights() && { rlbs: text(sum('rclbstotal')), rkgs: text(sum('rckgstotal')) }),
  };
  const columns = Object.keys(totals).join(', ');
  const selected = Object.entries(totals).map(([column, total]) => `${total} AS ${column}`);
  const counted = Object.keys(totals).map((column) => `counted.${column}`);
  return {
    sql: `UPDATE Removal SET (${columns}) = (${counted}) FROM (
        SELECT rpidnumber, ${selected} FROM Remcost
        WHERE rpidnumber IN (SELECT value FROM json_each(?)) AND rctype IN ('Furniture', 'Packing') AND rcinvent = 'Y'
        GROUP BY rpidnumber) AS counted
      WHERE rnumber = counted.rpidnumber AND (${Object.keys(totals).map((column) => `Removal.${column}`)}) IS NOT (${counted})`,
    values: [JSON.stringify(numbers)],
  };
}

/** Whether the totals of a job follow from its goods. */
export async function hasGoods(rp: string): Promise<boolean> {
  const filter = { rp, type: 'Furniture,Packing', reminvent: 'Y' };
  return !!(await remcostTable.get(filter, { fields: ['tableID'], limit: 1 })).length;
}

/** Brings them up to date for the job with this row id. */
export async function storeTotals(tableID: number): Promise<void> {
  const [job] = await removalTable.getByTid(tableID, { fields: ['rnumber'] });
  const [counted] = job?.rnumber ? await writePlain(undefined, [countGoods([job.rnumber])]) : [];
  if (counted?.changes) await database.updateLastUpdatedInRemovalTable(tableID);
}
