import { type Db, database } from '#database/database';
import { mergeStamp } from '#database/writing/save';
import { materialColumns } from '#records/items/materials/materialLines';
import { neededNow } from '#records/items/materials/materials';
import { groupBy } from '#values/lists';
import type { Run } from '../engine/run';
import { written } from './ownChange';

/*
 * What a material is needed for was counted on each phone from the goods that it knew. Where a colleague has packed at the
 * same time, neither count is that of both: so whoever has counted does so once more when the colleague's goods are here.
 */

/** New entries name no cell, others those that were changed. */
const ofCount = "stable = 'Remcost' AND (sdata = '' OR ',' || sdata || ',' GLOB '*,rc[ea][sc]t,*')";

/**
 * The materials of these jobs whose count waits to be sent, or went out so lately that a colleague may not have heard of it; and
 * those of which the office has said no more than that it has them.
 */
export async function countedHere(db: Db, jobs: readonly string[]): Promise<number[]> {
  if (!jobs.length) return [];
  const query = `SELECT tableID FROM Remcost WHERE rcautocreate = 'Y' AND rpidnumber IN (SELECT value FROM json_each(?))
    AND (rcid IN ('', '0') OR CAST(tableID AS TEXT) IN
      (SELECT sid FROM Sync WHERE ${ofCount} UNION ALL SELECT sid FROM Taken WHERE ${ofCount}))`;
  const rows = await database.qp<{ tableID: number }>({ query, values: [JSON.stringify(jobs)], db });
  return rows.map(({ tableID }) => tableID);
}

export async function countAgain({ db, answer }: Run, ids: readonly number[]): Promise<void> {
  if (!ids.length) return;
  const conditions = [{ name: 'tableID', op: 'in', val: [...ids] }] as const;
  const lines = await database.q({ table: 'Remcost', fields: ['rpidnumber', ...materialColumns], conditions, db });
  for (const [job, ofJob] of groupBy(lines, ({ rpidnumber }) => rpidnumber)) {
    const rows = await neededNow(ofJob, job);
    const also = rows.flatMap(({ tableID }) => written('Remcost', { lastupdated: mergeStamp() }, tableID!));
    await database.save('Remcost', rows, { db, also });
    if (rows.length) answer.isCut = true;
  }
}
