import { type Db, database } from '#database/database';

/**
 * The jobs made on this device that the office has not answered yet, but for those `sent` in this message. Each comes with
 * whether the office may have heard of it. What it has under their numbers may be another customer's: it must not get into
 * them, and they are not asked for.
 */
export async function readUnacknowledgedJobs(db: Db, sent: readonly number[] = []): Promise<Map<unknown, boolean>> {
  const query = `SELECT sfk, max(sdata != '') AS wasSent FROM Sync WHERE stable = 'Removal' AND sstatus = 'A'
    AND tableID NOT IN (SELECT value FROM json_each(?)) GROUP BY sfk`;
  const jobs = await database.qp<{ sfk: string; wasSent: number }>({ query, values: [JSON.stringify(sent)], db });
  return new Map(jobs.map(({ sfk, wasSent }) => [sfk, !!wasSent]));
}
