import { type Db, database } from '#database/database';
import { SELECT_JSON_VALUES, STATUS_IS_ADDED } from './sqlParts';

/**
 * Returns the numbers of the jobs that were created on this device and that the server hasn't acknowledged yet. The
 * value is true if the job was sent before, so that the server may have stored it although its reply was lost.
 *
 * The server may have another customer's job under the same number, whose rows must not get into the new job. Therefore
 * updates of these numbers are neither requested nor stored.
 */
export async function readUnacknowledgedJobs(
  db: Db,
  acknowledgedChangeIds: readonly number[] = [],
): Promise<Map<unknown, boolean>> {
  // The entry of a new job has no `sdata` until it is sent.
  const query = `SELECT sfk AS jobNumber, max(sdata != '') AS wasSent FROM Sync
    WHERE stable = 'Removal' AND ${STATUS_IS_ADDED} AND tableID NOT IN ${SELECT_JSON_VALUES} GROUP BY sfk`;
  const values = [JSON.stringify(acknowledgedChangeIds)];
  const newJobs = await database.qp<{ jobNumber: string; wasSent: number }>({ query, values, db });
  return new Map(newJobs.map(({ jobNumber, wasSent }) => [jobNumber, !!wasSent]));
}
