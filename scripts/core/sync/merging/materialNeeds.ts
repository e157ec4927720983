import { type Db, database } from '#database/database';
import { timestampForMerge } from '#database/writing/save';
import { materialColumns } from '#records/items/materials/materialLines';
import { calculateMaterials, serializeMaterialNeeds } from '#records/items/materials/materials';
import type { SyncRun } from '../run/run';
import { prepareRowUpdate } from './rowUpdates';

/*
 * What a material is needed for was counted on each phone from the goods that it knew. Where a colleague has packed at the
 * same time, neither count is that of both: so whoever has counted does so once more when the colleague's goods are here.
 */

/** New entries name no cell, others those that were changed. */
const ofCount = "stable = 'Remcost' AND (sdata = '' OR ',' || sdata || ',' GLOB '*,rc[ea][sc]t,*')";

interface Counted {
  job: string;
  ids: readonly number[];
  /** What its goods needed before the news. */
  needs: string;
}

/**
 * The materials of these jobs whose count waits to be sent, or went out so lately that a colleague may not have heard of it; and
 * those of which the office has said no more than that it has them.
 */
export async function readCalculatedMaterials(db: Db, jobs: readonly string[]): Promise<Counted[]> {
  if (!jobs.length) return [];
  const query = `SELECT rpidnumber AS job, json_group_array(tableID) AS ids FROM Remcost
    WHERE rcautocreate = 'Y' AND rpidnumber IN (SELECT value FROM json_each(?))
    AND (rcid IN ('', '0') OR CAST(tableID AS TEXT) IN
      (SELECT sid FROM Sync WHERE ${ofCount} UNION ALL SELECT sid FROM Taken WHERE ${ofCount})) GROUP BY job`;
  const rows = await database.qp<{ job: string; ids: string }>({ query, values: [JSON.stringify(jobs)], db });
  return Promise.all(
    rows.map(async ({ job, ids }) => ({ job, ids: JSON.parse(ids), needs: await serializeMaterialNeeds(job) })),
  );
}

/** Unless the goods need other materials than before, the office may order as many as it likes. */
export async function recalculateMaterials({ db, syncResult }: SyncRun, counted: readonly Counted[]): Promise<void> {
  for (const { job, ids, needs } of counted) {
    if ((await serializeMaterialNeeds(job)) === needs) continue;
    const conditions = [{ name: 'tableID', op: 'in', val: [...ids] }] as const;
    const rows = await calculateMaterials(
      await database.q({ table: 'Remcost', fields: materialColumns, conditions, db }),
      job,
    );
    const also = rows.flatMap(({ tableID }) =>
      prepareRowUpdate('Remcost', { lastupdated: timestampForMerge() }, tableID!),
    );
    await database.save('Remcost', rows, { db, extraStatements: also });
    if (rows.length) syncResult.needsAnotherRequest = true;
  }
}
