import { type Db, database } from '#database/database';
import type { Job } from '#database/rows';
import { writeUnlogged } from '#database/writing/write';
import { getParameter } from '#session/codes';
import { POUNDS_PER_KILOGRAM } from '#values/units';
import { UNKNOWN_ITEM } from '../items/placeholders';
import { NOT_GOING, VOIDED } from '../items/voided';

/*
 * Each device calculates a job's number of pieces, volume and weights from its inventory. The calculated totals are
 * stored in the job's row, but never sent:
 *
 * | The inventory has …                     | The job gets                                     |
 * | --------------------------------------- | ------------------------------------------------ |
 * | actual items, which the crew has packed | their sum, without the estimated items           |
 * | only estimated items, from the survey   | their sum                                        |
 * | nothing, or only unknown scanned labels | its original totals, from the server or the user |
 *
 * A total that the user has entered stays until it is sent. The table `Counted` has both totals of a job as JSON: the
 * last calculated ones (`counted`) and the original ones (`office`).
 */

const shouldCalculateWeights = (): boolean => getParameter('CalcWeightFromInventory') === 'Y';

const sumItems = (column: string, isActual: boolean, extraCondition = ''): string => `total(${column})
  FILTER (WHERE (rcactuals IS 'A') = ${isActual} AND rcto IS NOT '${NOT_GOING}' AND rcdesc IS NOT '${VOIDED}'
    ${extraCondition})`;

/** If this is 0, the estimated items count. Unknown scanned labels alone aren't enough, because they have no size. */
const actualQuantity = sumItems('rcest', true, `AND rcdesc IS NOT '${UNKNOWN_ITEM}'`);

const sumInventory = (column: string): string =>
  `iif(${actualQuantity}, ${sumItems(column, true)}, ${sumItems(column, false)})`;

/** The weight may only have been entered in the other unit. */
const weightOrConverted = (column: string, convertedWeight: string): string =>
  `iif(${column} + 0, ${column}, round(${convertedWeight}, 2))`;

/** Without rounding errors: "0.3" for 0.1 + 0.2. */
const toDecimalText = (number: string): string => `rtrim(rtrim(printf('%.9f', ${number}), '0'), '.')`;

/** The number of pieces, the volume, and the weight in pounds and kilograms. */
const totalColumns = ['rixpackages', 'rmeters', 'rlbs', 'rkgs'] as const;
type TotalColumn = (typeof totalColumns)[number];

const createJsonObject = (getValue: (column: TotalColumn) => string): string =>
  `json_object(${totalColumns.map((column) => `'${column}', ${getValue(column)}`)})`;

/** The original total is in the job's row, unless this row has the total that was calculated last. */
const originalTotal = (column: TotalColumn): string =>
  `iif(job.${column} IS counted ->> '${column}', office ->> '${column}', job.${column})`;

/** Returns the original totals by the row IDs of the jobs. Jobs without calculated totals are left out. */
export async function readTotalsForServer(jobIds: readonly string[], db?: Db): Promise<Map<number, Partial<Job>>> {
  const query = `SELECT job.tableID AS jobId, ${createJsonObject(originalTotal)} AS totals FROM Removal AS job
    JOIN Counted ON Counted.tableID = job.tableID WHERE job.tableID IN (SELECT value FROM json_each(?))`;
  const rows = await database.qp<{ jobId: number; totals: string }>({ query, values: [JSON.stringify(jobIds)], db });
  return new Map(rows.map(({ jobId, totals }) => [jobId, JSON.parse(totals)]));
}

/**
 * The calculation must not overwrite a total that the user has entered, because its value is only read from the job's
 * row when it is sent. In the change log (`Sync`), `sdata` lists the changed columns. It is empty if all columns are
 * sent, as for a new job.
 */
const isUnsent = (column: TotalColumn) => `EXISTS (SELECT 1 FROM Sync WHERE stable = 'Removal' AND sid = job.tableID
  AND iif(sdata = '', ${originalTotal(column)} != '', instr(',' || sdata || ',', ',${column},')))`;

/** `jobId` is the row ID of the job. */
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
