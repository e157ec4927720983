import { type Db, database, type StatementSpec } from '#database/database';
import { NUMBERED_LINES, UNKNOWN_LINES } from '#database/map/itemIndexes';
import { isOwnNumber, presentNumber } from '#database/reading/jobNumbers';
import { getSetting, isYes } from '#session/codes';
import type { Given } from './itemRequest';

export const usesNumbers = (): boolean => isYes('UseAutoInventoryNumbers');

/** Whether a number is given once in a job, not once for each destination. */
export const isUniqueInJob = (): boolean => getSetting('InventoryUniqueNumber').check('yes');

/** With 16 digits it is a barcode that was scanned into the wrong field: nobody counts on from there. */
const FIRST_BARCODE = '1000000000000000';

/** Asks for the highest item number in use: in the whole job, or among what goes to the destination. */
export function numberQuery(job: string, destination: string): StatementSpec {
  const [isThere, ...values] = isUniqueInJob()
    ? ['', presentNumber(job)]
    : [' AND rcto = ?', presentNumber(job), destination];
  return {
    query: `SELECT max(cast(rcno AS integer)) AS highest FROM Remcost
      WHERE rpidnumber = ?${isThere} AND ${NUMBERED_LINES} AND cast(rcno AS integer) < ${FIRST_BARCODE}`,
    values,
  };
}

const highestIn = async (spec: StatementSpec): Promise<number> =>
  (await database.qp<{ highest: number | null }>(spec))[0]?.highest ?? 0;

/** The last user may have numbered pieces here of which the office, and so nobody else, has heard yet. */
async function highestLeft(job: string, destination: string, { alias }: Db): Promise<number> {
  // A job that was made here: he may have made another one that goes by the same number.
  const names = isOwnNumber(job) ? [] : await database.userNames();
  const { query, values } = numberQuery(job, destination);
  const left = names.map(async (name) => {
    if (name === alias || !(await database.countWaiting(name))) return 0;
    const isWaiting = "tableID IN (SELECT sid FROM Sync WHERE stable = 'Remcost')";
    return highestIn({ query: `${query} AND ${isWaiting}`, values, db: database.getDb(name) });
  });
  return Math.max(0, ...(await Promise.all(left)));
}

export async function highestNumber(job: string, destination: string, db = database.getDb()): Promise<number> {
  const own = await highestIn({ ...numberQuery(job, destination), db });
  // Data of his that can't be read is no reason to add nothing.
  return Math.max(own, await highestLeft(job, destination, db).catch(() => 0));
}

/** The numbers that were scanned off pieces which nobody here knows yet: a colleague's have them. */
export async function unknownNumbers(job: string, db?: Db): Promise<string[]> {
  const query = `SELECT rcno FROM Remcost WHERE rpidnumber = ? AND ${UNKNOWN_LINES} AND rcno != ''`;
  const found = await database.qp<{ rcno: string }>({ query, values: [presentNumber(job)], db });
  return found.map(({ rcno }) => rcno);
}

/** The highest number for the user's eyes; nothing where lines get no numbers: estimates, or the office does without. */
export const nextNumber = async (job: string, destination = '', mode = 'A'): Promise<number | ''> =>
  usesNumbers() && ['A', ''].includes(mode) ? highestNumber(job, destination) : '';

/** A scanned label can have more digits than a number holds. */
const exact = (value: Given): bigint => BigInt(/^\s*-?\d+/.exec(String(value))?.[0] ?? 0);

/** Counts on from a number, past those that are taken. */
export function* numbersAfter(last: Given, taken: Iterable<number | string> = []): Generator<string, never> {
  const known = new Set([...taken].map(exact));
  for (let number = exact(last) + 1n; ; number++) if (!known.has(number)) yield String(number);
}
