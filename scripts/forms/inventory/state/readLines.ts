import { database } from '#database/database';
import { columnOf } from '#database/map/columns';
import { presentNumber } from '#database/reading/jobNumbers';
import type { Line } from './line';

/** All lines of a job. SQLite writes them into one text: cell by cell, thousands would take several times as long. */
export async function readLines(job: string, columns: readonly string[]): Promise<Line[]> {
  const cells = columns.map((column) => columnOf('Remcost', column));
  const [found] = await database.qp<{ lines: string }>({
    query: `SELECT json_group_array(json_array(${cells})) AS lines FROM Remcost WHERE rpidnumber = ? AND rcinvent = 'Y'`,
    values: [presentNumber(job)],
  });
  const blank = Object.fromEntries(cells.map((column) => [column, '']));
  return (JSON.parse(found?.lines ?? '[]') as (string | null)[][]).map((values) => {
    const line = { ...blank };
    for (let at = 0; at < cells.length; at++) if (values[at]) line[cells[at] as string] = values[at] as string;
    return line as unknown as Line;
  });
}
