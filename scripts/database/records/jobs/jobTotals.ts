import { type Db, database } from '#database/database';
import type { Job } from '#database/rows';
import { writeUnlogged } from '#database/writing/write';
import { getParameter } from '#session/codes';
import { POUNDS_PER_KILOGRAM } from '#values/units';
import { UNKNOWN_ITEM } from '../items/placeholders';
import { NOT_GOING, VOIDED } from '../items/voided';

/*
 * A job's number of pieces, volume and weights are calculated from its inventory on each device. The calculated totals
 * are stored in the job's row, but never sent.
 *
 * The table `Counted` has a row for each such job, with two JSON objects: `counted` has the totals that were calculated
 * last. `office` has the original totals from before the calculation, which the server has sent or the user has
 * entered.
 */

/** Whether the company also calculates a job's weights from its inventory. */
const shouldCalculateWeights = (): boolean => getParameter('CalcWeightFromInventory') === 'Y';

/**
 * Returns the SQL for the sum of a column over the items of a job: either over the actual items, which the crew has
 * packed, or over the estimated ones from the survey. Items that stay where they are or were voided don't count.
 */
const sumItems = (column: string, isActual: boolean, extraCondition = ''): string => `total(${column})
  FILTER (WHERE (rcactuals IS 'A') = ${isActual} AND rcto IS NOT '${NOT_GOING}' AND rcdesc IS NOT '${VOIDED}'
    ${extraCondition})`;

/**
 * SQL for the quantity of all actual items of a job. It is 0 if there are none. Placeholders for unknown scanned labels
 * don't count, because they have no size.
 */
const actualQuantity = sumItems('rcest', true, `AND rcdesc IS NOT '${UNKNOWN_ITEM}'`);

/**
 * Returns the SQL for the sum of a column over the actual items of a job. As long as there are none, this is the sum
 * over the estimated items.
 */
const sumInventory = (column: string): string =>
  `iif(${actualQuantity}, ${sumItems(column, true)}, ${sumItems(column, false)})`;

/**
 * Returns the SQL for the weight of an item in one unit. If it is 0 or empty, this is the weight that was entered in
 * the other unit (`convertedWeight`).
 */
const weightOrConverted = (column: string, convertedWeight: string): string =>
  `iif(${column} + 0, ${column}, round(${convertedWeight}, 2))`;

/** Returns the SQL for a number as a text without rounding errors, such as "0.3" for 0.1 + 0.2. */
const toDecimalText = (number: string): string => `rtrim(rtrim(printf('%.9f', ${number}), '0'), '.')`;

/** The calculated columns of a job: the number of pieces, the volume, and the weight in pounds and kilograms. */
const totalColumns = ['rixpackages', 'rmeters', 'rlbs', 'rkgs'] as const;
type TotalColumn = (typeof totalColumns)[number];

/** Returns the SQL for a JSON object with a value for each of the calculated columns. */
const createJsonObject = (getValue: (column: TotalColumn) => string): string =>
  `json_object(${totalColumns.map((column) => `'${column}', ${getValue(column)}`)})`;

/**
 * Returns the SQL for the original total of a job, such as its volume, which the server has sent or the user has
 * entered. It is in the job's row, unless this row contains the total that this device has calculated last. The table
 * `Counted` has both as JSON: the last calculated totals (`counted`) and the original ones (`office`).
 */
const originalTotal = (column: TotalColumn): string =>
  `iif(job.${column} IS counted ->> '${column}', office ->> '${column}', job.${column})`;

/**
 * Returns the totals of jobs (pieces, volume and weights) that may be sent to the server. These are the original
 * totals, and not those that this device has calculated from the inventory. The keys are the row IDs of the jobs.
 */
export async function readTotalsForServer(jobIds: readonly string[], db?: Db): Promise<Map<number, Partial<Job>>> {
  const query = `SELECT job.tableID AS jobId, ${createJsonObject(originalTotal)} AS totals FROM Removal AS job
    JOIN Counted ON Counted.tableID = job.tableID WHERE job.tableID IN (SELECT value FROM json_each(?))`;
  const rows = await database.qp<{ jobId: number; totals: string }>({ query, values: [JSON.stringify(jobIds)], db });
  return new Map(rows.map(({ jobId, totals }) => [jobId, JSON.parse(totals)]));
}

/**
 * Returns the SQL that checks whether the user has entered a total of a job, such as its volume, and it isn't sent yet.
 * The calculation must not overwrite this total, because its value is only read from the job's row when it is sent.
 *
 * In the change log (`Sync`), `sdata` lists the changed columns. It is empty if all columns are sent, as for a new job.
 */
const isUnsent = (column: TotalColumn) => `EXISTS (SELECT 1 FROM Sync WHERE stable = 'Removal' AND sid = job.tableID
  AND iif(sdata = '', ${originalTotal(column)} != '', instr(',' || sdata || ',', ',${column},')))`;

/**
 * Calculates the number of pieces, the volume and the weights of a job from its inventory, and stores them in the job's
 * row on this device. They are never sent. `jobId` is the row ID of the job.
 *
 * If the inventory is empty, or contains only unknown scanned labels, the job gets its original totals back, which the
 * server has sent or the user has entered. A total that the user has entered stays until it is sent.
 *
 * The table `Counted` stores the calculated totals (`counted`) and the original ones (`office`), both as JSON.
 */
export async function updateJobTotals(jobId: number): Promise<void> {
  const pounds = weightOrConverted('rclbstotal', `rckgstotal * ${POUNDS_PER_KILOGRAM}`);
  const kilograms = weightOrConverted('rckgstotal', `rclbstotal / ${POUNDS_PER_KILOGRAM}`);
  const calculatedTotals: Record<TotalColumn, string> = {
    rixpackages: `printf('%.0f', ${sumInventory('rcest')})`,
    rmeters: toDecimalText(sumInventory('rccubetot')),
    rlbs: shouldCalculateWeights() ? toDecimalText(sumInventory(pounds)) : originalTotal('rlbs'),
    rkgs: shouldCalculateWeights() ? toDecimalText(sumInventory(kilograms)) : originalTotal('rkgs'),
  };
  const knownItemCount = `total(rcdesc != '${UNKNOWN_ITEM}')`;
  const newTotal = (column: TotalColumn) =>
    `iif(${knownItemCount} AND NOT ${isUnsent(column)}, ${calculatedTotals[column]}, ${originalTotal(column)})`;
  const storeTotals = {
    sql: `INSERT OR REPLACE INTO Counted (tableID, office, counted)
      SELECT job.tableID, ${createJsonObject(originalTotal)}, ${createJsonObject(newTotal)}
      FROM Removal AS job LEFT JOIN Counted ON Counted.tableID = job.tableID
      LEFT JOIN Remcost ON rpidnumber = rnumber AND rctype IN ('Furniture', 'Packing') AND rcinvent = 'Y'
      WHERE job.tableID = ? AND rnumber != '' GROUP BY job.tableID
      HAVING count(rpidnumber) OR counted IS NOT NULL`,
    values: [jobId],
  };
  const storedTotals = totalColumns.map((column) => `counted ->> '${column}'`);
  const copyTotalsToJob = {
    sql: `UPDATE Removal SET (${totalColumns}) = (${storedTotals}) FROM Counted
      WHERE Counted.tableID = Removal.tableID AND Removal.tableID = ?
      AND (${totalColumns}) IS NOT (${storedTotals})`,
    values: [jobId],
  };
  const results = await writeUnlogged(undefined, [storeTotals, copyTotalsToJob]);
  const isJobChanged = results.at(-1)?.changes;
  if (isJobChanged) await database.updateLastUpdatedInRemovalTable(jobId);
}
