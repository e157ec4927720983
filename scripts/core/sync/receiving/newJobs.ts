import { type Db, database } from '#database/database';

/**
 * Returns the numbers of the jobs that were created on this device and that the office hasn't acknowledged yet. Changes
 * in `sentChanges` are left out, because the office has just acknowledged them. The value says whether the job was sent
 * before, so that the office may have it although its reply was lost.
 *
 * The office may know another customer's job under the same number. Its rows must not get into the new job. Therefore
 * updates of these numbers are neither requested nor stored.
 */
export async function readUnacknowledgedJobs(
  db: Db,
  sentChanges: readonly number[] = [],
): Promise<Map<unknown, boolean>> {
  // In the change log (`Sync`), `sfk` is the number of the job. The entry of a new job has no `sdata` until it is sent.
  const query = `SELECT sfk, max(sdata != '') AS wasSent FROM Sync WHERE stable = 'Removal' AND sstatus = 'A'
    AND tableID NOT IN (SELECT value FROM json_each(?)) GROUP BY sfk`;
  const values = [JSON.stringify(sentChanges)];
  const newJobs = await database.qp<{ sfk: string; wasSent: number }>({ query, values, db });
  return new Map(newJobs.map(({ sfk: jobNumber, wasSent }) => [jobNumber, !!wasSent]));
}
