import { type Db, database } from '#database/database';
import type { Removal } from '#database/rows';
import { writeUnlogged } from '#database/writing/write';
import { getParameter } from '#session/codes';
import { POUNDS_PER_KILOGRAM } from '#values/units';
import { UNKNOWN_ITEM } from '../items/placeholders';
import { NOT_GOING, VOIDED } from '../items/voided';

/*
 * A job's number of pieces, volume and weights are calculated from its inventory on each device. The results are stored
 * in the job's row, but they are never sent. The table `Counted` keeps the last results (`counted`) and the values that
 * were there before (`office`), which come from the office or were entered by the user.
 */

/** Whether the company also calculates a job's weights from its inventory. */
const shouldCalculateWeights = (): boolean => getParameter('CalcWeightFromInventory') === 'Y';

/**
 * Returns the SQL for the sum of a column of the actual or of the estimated items, without those that stay or were
 * voided.
 */
const sumLines = (column: string, isActual: boolean, extra = ''): string => `total(${column})
  FILTER (WHERE (rcactuals IS 'A') = ${isActual} AND rcto IS NOT '${NOT_GOING}' AND rcdesc IS NOT '${VOIDED}'${extra})`;

/**
 * The SQL that tells whether a job has actual items. Scanned labels of unknown items don't count, because they say
 * nothing about the size of the job.
 */
const hasActualItems = sumLines('rcest', true, ` AND rcdesc IS NOT '${UNKNOWN_ITEM}'`);

/**
 * Returns the SQL for the sum of a column: of the actual items or, as long as there are none, of the estimated ones.
 */
const sumInventory = (column: string): string =>
  `iif(${hasActualItems}, ${sumLines(column, true)}, ${sumLines(column, false)})`;

/** Returns the SQL for the weight of a line, which may only be entered in the other unit. */
const weightOrConverted = (column: string, convertedWeight: string): string =>
  `iif(${column} + 0, ${column}, round(${convertedWeight}, 2))`;

/** Returns the SQL for a number as a text without rounding errors, such as "0.3" for 0.1 + 0.2. */
const toDecimalText = (number: string): string => `rtrim(rtrim(printf('%.9f', ${number}), '0'), '.')`;

/** The number of pieces, the volume, and the weight in pounds and kilograms. */
const totalColumns = ['rixpackages', 'rmeters', 'rlbs', 'rkgs'] as const;
type TotalColumn = (typeof totalColumns)[number];

const createJsonObject = (getValue: (column: TotalColumn) => string): string =>
  `json_object(${totalColumns.map((column) => `'${column}', ${getValue(column)}`)})`;

/**
 * Returns the SQL for a total as the office has sent it or the user has entered it. If the job's row contains the last
 * calculated total, this is the value from before the calculation.
 */
const enteredValue = (column: TotalColumn): string =>
  `iif(job.${column} IS counted ->> '${column}', office ->> '${column}', job.${column})`;

/**
 * Returns the totals that may be sent to the office, by the row ids of the jobs. These are the values that the user has
 * entered, and not those that this device has calculated from the inventory.
 */
export async function readTotalsForServer(jobIds: readonly string[], db?: Db): Promise<Map<number, Partial<Removal>>> {
  const query = `SELECT job.tableID AS id, ${createJsonObject(enteredValue)} AS totals FROM Removal AS job
    JOIN Counted ON Counted.tableID = job.tableID WHERE job.tableID IN (SELECT value FROM json_each(?))`;
  const rows = await database.qp<{ id: number; totals: string }>({ query, values: [JSON.stringify(jobIds)], db });
  return new Map(rows.map(({ id, totals }) => [id, JSON.parse(totals)]));
}

/**
 * Returns the SQL that tells whether the user has entered a total that isn't sent yet. It must not be overwritten,
 * because a request reads the row only when it is sent.
 */
const isUnsent = (column: TotalColumn) => `EXISTS (SELECT 1 FROM Sync WHERE stable = 'Removal' AND sid = job.tableID
  AND iif(sdata = '', ${enteredValue(column)} != '', instr(',' || sdata || ',', ',${column},')))`;

/**
 * Calculates the totals of a job from its inventory, and stores them in its row on this device. `jobId` is the row id.
 * A job without items keeps the values from the office, and so does a job with nothing but unknown labels. They also
 * return when the last item is deleted.
 */
export async function updateJobTotals(jobId: number): Promise<void> {
  const pounds = weightOrConverted('rclbstotal', `rckgstotal * ${POUNDS_PER_KILOGRAM}`);
  const kilograms = weightOrConverted('rckgstotal', `rclbstotal / ${POUNDS_PER_KILOGRAM}`);
  const calculatedTotals: Record<TotalColumn, string> = {
    rixpackages: `printf('%.0f', ${sumInventory('rcest')})`,
    rmeters: toDecimalText(sumInventory('rccubetot')),
    rlbs: shouldCalculateWeights() ? toDecimalText(sumInventory(pounds)) : enteredValue('rlbs'),
    rkgs: shouldCalculateWeights() ? toDecimalText(sumInventory(kilograms)) : enteredValue('rkgs'),
  };
  const newTotal = (column: TotalColumn) => `iif(total(rcdesc != '${UNKNOWN_ITEM}') AND NOT ${isUnsent(column)},
    ${calculatedTotals[column]}, ${enteredValue(column)})`;
  const newTotals = totalColumns.map((column) => `counted ->> '${column}'`);
  const results = await writeUnlogged(undefined, [
    {
      sql: `INSERT OR REPLACE INTO Counted (tableID, office, counted)
        SELECT job.tableID, ${createJsonObject(enteredValue)}, ${createJsonObject(newTotal)}
        FROM Removal AS job LEFT JOIN Counted ON Counted.tableID = job.tableID
        LEFT JOIN Remcost ON rpidnumber = rnumber AND rctype IN ('Furniture', 'Packing') AND rcinvent = 'Y'
        WHERE job.tableID = ? AND rnumber != '' GROUP BY job.tableID
        HAVING count(rpidnumber) OR counted IS NOT NULL`,
      values: [jobId],
    },
    {
      sql: `UPDATE Removal SET (${totalColumns}) = (${newTotals}) FROM Counted
        WHERE Counted.tableID = Removal.tableID AND Removal.tableID = ?
        AND (${totalColumns}) IS NOT (${newTotals})`,
      values: [jobId],
    },
  ]);
  if (results.at(-1)?.changes) await database.updateLastUpdatedInRemovalTable(jobId);
}
