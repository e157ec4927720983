import { database } from '#database/database';
import type { Run } from '../engine/run';

/**
 * Notes the figures that were only counted as they go out now: the office may have them although its answer gets lost.
 * To be called after the rows were read: a tap since then counts on from what they say.
 */
export async function noteCounts({ db }: Run, table: string, rows: readonly { tableID: number }[]): Promise<void> {
  const counted = await database.qp<{ id: number; name: string }>({
    query: `SELECT DISTINCT CAST(sid AS INTEGER) AS id, figure.key AS name
      FROM Sync JOIN json_each(nullif(scounts, '')) AS figure ON figure.type = 'array' WHERE stable = ?`,
    values: [table],
    db,
  });
  const sent = new Map(counted.length ? rows.map((row) => [row.tableID, row as Record<string, unknown>]) : []);
  const statements = counted.flatMap(({ id, name }) => {
    const figure = sent.get(id)?.[name];
    if (figure === undefined) return [];
    return {
      sql: `UPDATE Sync SET scounts = json_insert(scounts, '$.${name}[#]', ?1) WHERE stable = ?2 AND sid = ?3
        AND json_type(nullif(scounts, ''), '$.${name}') = 'array' AND scounts ->> '$.${name}[#-1]' IS NOT ?1`,
      values: [String(figure), table, String(id)],
    };
  });
  await database.delm({ statements, db });
}
