import { type Db, database, type StatementSpec } from '#database/database';
import { IS_NUMBERED_LINE, IS_UNKNOWN_ITEM } from '#database/map/itemIndexes';
import { isTemporaryJobNumber, latestJobNumber } from '#database/reading/jobNumbers';
import { getSetting, isSettingOn } from '#session/codes';
import type { RawValue } from './itemRequest';

export const hasItemNumbers = (): boolean => isSettingOn('UseAutoInventoryNumbers');

/** Whether a number is given once in a job, not once for each destination. */
export const isNumberUniqueInJob = (): boolean => getSetting('InventoryUniqueNumber').check('yes');

/** With 16 digits it is a barcode that was scanned into the wrong field: nobody counts on from there. */
const FIRST_BARCODE = '1000000000000000';

/** Asks for the highest item number in use: in the whole job, or among what goes to the destination. */
export function highestNumberQuery(job: string, destination: string): StatementSpec {
  const [isThere, ...values] = isNumberUniqueInJob()
    ? ['', latestJobNumber(job)]
    : [' AND rcto = ?', latestJobNumber(job), destination];
  return {
    query: `SELECT max(cast(rcno AS integer)) AS highest FROM Remcost
      WHERE rpidnumber = ?${isThere} AND ${IS_NUMBERED_LINE} AND cast(rcno AS integer) < ${FIRST_BARCODE}`,
    values,
  };
}

const highestIn = async (spec: StatementSpec): Promise<number> =>
  (await database.qp<{ highest: number | null }>(spec))[0]?.highest ?? 0;

/** The last user may have numbered pieces here of which the office, and so nobody else, has heard yet. */
async function highestLeft(job: string, destination: string, { alias }: Db): Promise<number> {
  // A job that was made here: he may have made another one that goes by the same number.
  const names = isTemporaryJobNumber(job) ? [] : await database.userNames();
  const { query, values } = highestNumberQuery(job, destination);
  const left = names.map(async (name) => {
    if (name === alias || !(await database.countPendingChanges(name))) return 0;
    const isWaiting = "tableID IN (SELECT sid FROM Sync WHERE stable = 'Remcost')";
    return highestIn({ query: `${query} AND ${isWaiting}`, values, db: database.getDb(name) });
  });
  return Math.max(0, ...(await Promise.all(left)));
}

export async function readHighestNumber(job: string, destination: string, db = database.getDb()): Promise<number> {
  const own = await highestIn({ ...highestNumberQuery(job, destination), db });
  // Data of his that can't be read is no reason to add nothing.
  return Math.max(own, await highestLeft(job, destination, db).catch(() => 0));
}

/** The numbers that were scanned off pieces which nobody here knows yet: a colleague's have them. */
export async function readNumbersOfUnknownItems(job: string, db?: Db): Promise<string[]> {
  const query = `SELECT rcno FROM Remcost WHERE rpidnumber = ? AND ${IS_UNKNOWN_ITEM} AND rcno != ''`;
  const found = await database.qp<{ rcno: string }>({ query, values: [latestJobNumber(job)], db });
  return found.map(({ rcno }) => rcno);
}

/** The highest number for the user's eyes; nothing where lines get no numbers: estimates, or the office does without. */
export const nextNumber = async (job: string, destination = '', mode = 'A'): Promise<number | ''> =>
  hasItemNumbers() && ['A', ''].includes(mode) ? readHighestNumber(job, destination) : '';

/** A scanned label can have more digits than a number holds. */
const exact = (value: RawValue): bigint => BigInt(/^\s*-?\d+/.exec(String(value))?.[0] ?? 0);

/** Counts on from a number, past those that are taken. */
export function* freeNumbersAfter(last: RawValue, taken: Iterable<number | string> = []): Generator<string, never> {
  const known = new Set([...taken].map(exact));
  for (let number = exact(last) + 1n; ; number++) if (!known.has(number)) yield String(number);
}
