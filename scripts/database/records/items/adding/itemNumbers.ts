import { type Db, database, type StatementSpec } from '#database/database';
import { IS_NUMBERED_LINE, IS_UNKNOWN_ITEM } from '#database/map/itemIndexes';
import { isTemporaryJobNumber, latestJobNumber } from '#database/reading/jobNumbers';
import { getSetting, isSettingOn } from '#session/codes';
import type { RawValue } from './itemRequest';

/** Whether the app numbers new items by itself. */
export const areItemNumbersAutomatic = (): boolean => isSettingOn('UseAutoInventoryNumbers');

/** Whether an item number is unique in the whole job. Otherwise each destination has its own numbers. */
export const isNumberUniqueInJob = (): boolean => getSetting('InventoryUniqueNumber').check('yes');

/**
 * A number with 16 digits is a barcode that was scanned into the wrong field. Numbering must not continue from there.
 */
const SMALLEST_BARCODE = '1000000000000000';

/**
 * Returns the query for the highest item number in use: in the whole job or, if numbers are per destination, for this
 * one.
 */
export function highestNumberQuery(jobNumber: string, destination: string): StatementSpec {
  const [toDestination, ...values] = isNumberUniqueInJob()
    ? ['', latestJobNumber(jobNumber)]
    : [' AND rcto = ?', latestJobNumber(jobNumber), destination];
  return {
    query: `SELECT max(cast(rcno AS integer)) AS highest FROM Remcost
      WHERE rpidnumber = ?${toDestination} AND ${IS_NUMBERED_LINE} AND cast(rcno AS integer) < ${SMALLEST_BARCODE}`,
    values,
  };
}

const runHighestNumberQuery = async (spec: StatementSpec): Promise<number> =>
  (await database.qp<{ highest: number | null }>(spec))[0]?.highest ?? 0;

/**
 * Returns the highest number among the items that other users of this device haven't sent to the office yet. The
 * current user can't know these items in any other way, and would use their numbers again.
 */
async function readHighestUnsentNumber(jobNumber: string, destination: string, { alias }: Db): Promise<number> {
  // Two users may both have created a job on this device, with the same temporary number.
  const userNames = isTemporaryJobNumber(jobNumber) ? [] : await database.userNames();
  const { query, values } = highestNumberQuery(jobNumber, destination);
  const highestNumbers = userNames.map(async (userName) => {
    if (userName === alias || !(await database.countPendingChanges(userName))) return 0;
    const isUnsent = "tableID IN (SELECT sid FROM Sync WHERE stable = 'Remcost')";
    return runHighestNumberQuery({ query: `${query} AND ${isUnsent}`, values, db: database.getDb(userName) });
  });
  return Math.max(0, ...(await Promise.all(highestNumbers)));
}

/** Returns the highest item number in use, also by other users of this device. */
export async function readHighestNumber(
  jobNumber: string,
  destination: string,
  db = database.getDb(),
): Promise<number> {
  const ownNumber = await runHighestNumberQuery({ ...highestNumberQuery(jobNumber, destination), db });
  // If another user's data can't be read, the current user can still add items.
  return Math.max(ownNumber, await readHighestUnsentNumber(jobNumber, destination, db).catch(() => 0));
}

/** Returns the numbers that were scanned from unknown labels. They belong to items that a colleague has added. */
export async function readNumbersOfUnknownItems(jobNumber: string, db?: Db): Promise<string[]> {
  const query = `SELECT rcno FROM Remcost WHERE rpidnumber = ? AND ${IS_UNKNOWN_ITEM} AND rcno != ''`;
  const lines = await database.qp<{ rcno: string }>({ query, values: [latestJobNumber(jobNumber)], db });
  return lines.map(({ rcno }) => rcno);
}

/**
 * Returns the highest item number in use, and not the one after it. It is empty if items have no numbers, as in an
 * estimate. `mode` is "A" for actual items and "E" for estimated ones.
 */
export const nextNumber = async (jobNumber: string, destination = '', mode = 'A'): Promise<number | ''> =>
  areItemNumbersAutomatic() && ['A', ''].includes(mode) ? readHighestNumber(jobNumber, destination) : '';

/** Parses an item number exactly, because a scanned label can have more digits than a JavaScript number. */
const toExactNumber = (value: RawValue): bigint => BigInt(/^\s*-?\d+/.exec(String(value))?.[0] ?? 0);

/** Generates the numbers after `last`, without those that are taken. */
export function* freeNumbersAfter(last: RawValue, taken: Iterable<number | string> = []): Generator<string, never> {
  const takenNumbers = new Set([...taken].map(toExactNumber));
  for (let number = toExactNumber(last) + 1n; ; number++) if (!takenNumbers.has(number)) yield String(number);
}
