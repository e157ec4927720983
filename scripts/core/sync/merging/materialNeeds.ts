import { type Db, database } from '#database/database';
import { timestampForMerge } from '#database/writing/save';
import { materialColumns } from '#records/items/materials/materialLines';
import { calculateMaterials, serializeMaterialNeeds } from '#records/items/materials/materials';
import type { SyncRun } from '../run/run';
import { prepareRowUpdate } from './rowUpdates';

/*
 * Each phone calculates the materials of a job from the items that it knows, for example 5 cartons for 5 packed items.
 * If two people have packed at the same time, neither result includes the items of both. So a phone that has calculated
 * the materials does so again when it has received the colleague's items.
 */

/** Matches changes that contain the estimated or the used quantity (`rcest`, `rcact`). New rows contain all columns. */
const CONTAINS_QUANTITY = "stable = 'Remcost' AND (sdata = '' OR ',' || sdata || ',' GLOB '*,rc[ea][sc]t,*')";

/** The materials of a job before a reply is stored. */
interface CalculatedMaterials {
  job: string;
  rowIds: readonly number[];
  /** What the items of the job needed, as a text that can be compared. */
  needs: string;
}

/**
 * Returns the materials of these jobs that this device has calculated from the items (`rcautocreate`), if a colleague
 * may not know of the result yet. This is so if the result is pending (table `Sync`) or was sent a short while ago
 * (`Taken`), or if the office has not given the line a key yet.
 */
export async function readCalculatedMaterials(
  db: Db,
  jobs: readonly string[],
): Promise<readonly CalculatedMaterials[]> {
  if (!jobs.length) return [];
  const query = `SELECT rpidnumber AS job, json_group_array(tableID) AS rowIds FROM Remcost
    WHERE rcautocreate = 'Y' AND rpidnumber IN (SELECT value FROM json_each(?))
    AND (rcid IN ('', '0') OR CAST(tableID AS TEXT) IN
      (SELECT sid FROM Sync WHERE ${CONTAINS_QUANTITY} UNION ALL SELECT sid FROM Taken WHERE ${CONTAINS_QUANTITY}))
    GROUP BY job`;
  const materials = await database.qp<{ job: string; rowIds: string }>({ query, values: [JSON.stringify(jobs)], db });
  return Promise.all(
    materials.map(async ({ job, rowIds }) => ({
      job,
      rowIds: JSON.parse(rowIds),
      needs: await serializeMaterialNeeds(job),
    })),
  );
}

/**
 * Calculates materials again if the received items need others than before. If the needs are the same, the quantities
 * stay, because the office may have changed them on purpose.
 */
export async function recalculateMaterials(
  { db, syncResult }: SyncRun,
  materials: readonly CalculatedMaterials[],
): Promise<void> {
  for (const { job, rowIds, needs } of materials) {
    if ((await serializeMaterialNeeds(job)) === needs) continue;
    const conditions = [{ name: 'tableID', op: 'in', val: [...rowIds] }] as const;
    const lines = await database.q({ table: 'Remcost', fields: materialColumns, conditions, db });
    const changedLines = await calculateMaterials(lines, job);
    const timestampUpdates = changedLines.flatMap(({ tableID }) =>
      prepareRowUpdate('Remcost', { lastupdated: timestampForMerge() }, tableID!),
    );
    await database.save('Remcost', changedLines, { db, extraStatements: timestampUpdates });
    if (changedLines.length) syncResult.needsAnotherRequest = true;
  }
}
