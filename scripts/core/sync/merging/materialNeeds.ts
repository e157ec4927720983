import { type Db, database } from '#database/database';
import { timestampForMerge } from '#database/writing/save';
import { materialColumns } from '#records/items/materials/materialLines';
import { calculateMaterials, serializeMaterialNeeds } from '#records/items/materials/materials';
import type { SyncRun } from '../run/run';
import { prepareUnloggedUpdate } from './rowUpdates';

/*
 * Each phone calculates the packing materials of a job from the items that it knows, for example 5 cartons for 5 packed
 * items. If two people pack at the same time, neither result includes the items of both. So a phone recalculates its
 * materials after it has received a colleague's items.
 */

/** Matches `rcest` and `rcact`. For a new row, `sdata` is empty, because the change contains all columns. */
const CONTAINS_QUANTITY = "stable = 'Remcost' AND (sdata = '' OR ',' || sdata || ',' GLOB '*,rc[ea][sc]t,*')";

interface UnsharedMaterials {
  jobNumber: string;
  rowIds: readonly number[];
  /** What the items needed before the reply, as a text that can be compared. */
  needs: string;
}

/**
 * Reads the calculated materials that a colleague's phone may not have received yet: those without a server key
 * (`rcid`), and those whose quantities are pending (`Sync`) or were sent recently (`Taken`). Call this before the reply
 * is stored.
 */
export async function readUnsharedMaterials(
  db: Db,
  jobNumbers: readonly string[],
): Promise<readonly UnsharedMaterials[]> {
  if (!jobNumbers.length) return [];
  const query = `SELECT rpidnumber AS jobNumber, json_group_array(tableID) AS rowIds FROM Remcost
    WHERE rcautocreate = 'Y' AND rpidnumber IN (SELECT value FROM json_each(?))
    AND (rcid IN ('', '0') OR CAST(tableID AS TEXT) IN
      (SELECT sid FROM Sync WHERE ${CONTAINS_QUANTITY} UNION ALL SELECT sid FROM Taken WHERE ${CONTAINS_QUANTITY}))
    GROUP BY jobNumber`;
  const values = [JSON.stringify(jobNumbers)];
  const materials = await database.qp<{ jobNumber: string; rowIds: string }>({ query, values, db });
  return Promise.all(
    materials.map(async ({ jobNumber, rowIds }) => ({
      jobNumber,
      rowIds: JSON.parse(rowIds),
      needs: await serializeMaterialNeeds(jobNumber),
    })),
  );
}

/** If the items need the same as before, the quantities stay, because the office may have changed them on purpose. */
export async function recalculateMaterials(
  { db, syncResult }: SyncRun,
  materialsOfJobs: readonly UnsharedMaterials[],
): Promise<void> {
  for (const { jobNumber, rowIds, needs: needsBefore } of materialsOfJobs) {
    const haveNeedsChanged = (await serializeMaterialNeeds(jobNumber)) !== needsBefore;
    if (!haveNeedsChanged) continue;
    const conditions = [{ name: 'tableID', op: 'in', val: [...rowIds] }] as const;
    const materials = await database.q({ table: 'Remcost', fields: materialColumns, conditions, db });
    const changedMaterials = await calculateMaterials(materials, jobNumber);
    // `save` sets the present time. Then other phones would assume that this device knew changes that it lacks.
    const timestampUpdates = changedMaterials.flatMap(({ tableID: rowId }) =>
      prepareUnloggedUpdate('Remcost', { lastupdated: timestampForMerge() }, rowId!),
    );
    await database.save('Remcost', changedMaterials, { db, extraStatements: timestampUpdates });
    if (changedMaterials.length) syncResult.needsAnotherRequest = true;
  }
}
