import { type Db, database } from '#database/database';
import type { Removal } from '#database/rows';
import { writeUnlogged } from '#database/writing/write';
import { getParameter } from '#session/codes';
import { POUNDS_PER_KILOGRAM } from '#values/units';
import { UNKNOWN_ITEM } from '../items/placeholders';
import { NOT_GOING, VOIDED } from '../items/voided';

/** Whether the company takes a job's weights from its goods as well. */
const countsWeights = (): boolean => getParameter('CalcWeightFromInventory') === 'Y';

const of = (column: string, isActual: boolean, more = ''): string => `total(${column})
  FILTER (WHERE (rcactuals IS 'A') = ${isActual} AND rcto IS NOT '${NOT_GOING}' AND rcdesc IS NOT '${VOIDED}'${more})`;

/** A scanned label of which nobody knows the piece says nothing of how much there is. */
const hasActual = of('rcest', true, ` AND rcdesc IS NOT '${UNKNOWN_ITEM}'`);

/** The actual goods once there are any, else those of the estimate. */
const sum = (column: string): string => `iif(${hasActual}, ${of(column, true)}, ${of(column, false)})`;

/** A line that was weighed in the other unit alone counts as it is shown. */
const weight = (column: string, other: string): string => `iif(${column} + 0, ${column}, round(${other}, 2))`;

/** Without the dust of binary fractions. */
const text = (figure: string): string => `rtrim(rtrim(printf('%.9f', ${figure}), '0'), '.')`;

const figures = ['rixpackages', 'rmeters', 'rlbs', 'rkgs'] as const;
type Figure = (typeof figures)[number];

const asJson = (read: (figure: Figure) => string): string =>
  `json_object(${figures.map((figure) => `'${figure}', ${read(figure)}`)})`;

/** What the office has said of a figure, or the user has typed: that which is not the last count. */
const ownFigure = (figure: Figure): string =>
  `iif(job.${figure} IS counted ->> '${figure}', office ->> '${figure}', job.${figure})`;

/** The figures that the office may read of these jobs, by row id: a new job goes whole, and the count is only this device's. */
export async function readTotalsForOffice(ids: readonly string[], db?: Db): Promise<Map<number, Partial<Removal>>> {
  const query = `SELECT job.tableID AS id, ${asJson(ownFigure)} AS own FROM Removal AS job
    JOIN Counted ON Counted.tableID = job.tableID WHERE job.tableID IN (SELECT value FROM json_each(?))`;
  const rows = await database.qp<{ id: number; own: string }>({ query, values: [JSON.stringify(ids)], db });
  return new Map(rows.map(({ id, own }) => [id, JSON.parse(own)]));
}

/** What was typed reaches the office as it is: the message reads the row when it is written. */
const isUnsent = (figure: Figure): string => `EXISTS (SELECT 1 FROM Sync WHERE stable = 'Removal' AND sid = job.tableID
  AND iif(sdata = '', ${ownFigure(figure)} != '', instr(',' || sdata || ',', ',${figure},')))`;

/**
 * Brings the totals of the job with this row id up to its goods, in the company's units. They stand on this device only:
 * nothing of it is logged, and what the office has said stands there again once the last of the goods is gone. A job of
 * which only unknown labels were scanned keeps the office's too.
 */
export async function updateJobTotals(tableID: number): Promise<void> {
  const totals: Record<Figure, string> = {
    rixpackages: `printf('%.0f', ${sum('rcest')})`,
    rmeters: text(sum('rccubetot')),
    rlbs: countsWeights() ? text(sum(weight('rclbstotal', `rckgstotal * ${POUNDS_PER_KILOGRAM}`))) : ownFigure('rlbs'),
    rkgs: countsWeights() ? text(sum(weight('rckgstotal', `rclbstotal / ${POUNDS_PER_KILOGRAM}`))) : ownFigure('rkgs'),
  };
  const count = (figure: Figure) => `iif(total(rcdesc != '${UNKNOWN_ITEM}') AND NOT ${isUnsent(figure)},
    ${totals[figure]}, ${ownFigure(figure)})`;
  const results = await writeUnlogged(undefined, [
    {
      sql: `INSERT OR REPLACE INTO Counted (tableID, office, counted)
        SELECT job.tableID, ${asJson(ownFigure)}, ${asJson(count)}
        FROM Removal AS job LEFT JOIN Counted ON Counted.tableID = job.tableID
        LEFT JOIN Remcost ON rpidnumber = rnumber AND rctype IN ('Furniture', 'Packing') AND rcinvent = 'Y'
        WHERE job.tableID = ? AND rnumber != '' GROUP BY job.tableID
        HAVING count(rpidnumber) OR counted IS NOT NULL`,
      values: [tableID],
    },
    {
      sql: `UPDATE Removal SET (${figures}) = (${figures.map((figure) => `counted ->> '${figure}'`)}) FROM Counted
        WHERE Counted.tableID = Removal.tableID AND Removal.tableID = ?
        AND (${figures}) IS NOT (${figures.map((figure) => `counted ->> '${figure}'`)})`,
      values: [tableID],
    },
  ]);
  if (results.at(-1)?.changes) await database.updateLastUpdatedInRemovalTable(tableID);
}
