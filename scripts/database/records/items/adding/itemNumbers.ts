import { type Db, database, type StatementSpec } from '#database/database';
import { IS_NUMBERED_LINE, IS_UNKNOWN_ITEM } from '#database/map/itemIndexes';
import { isTemporaryJobNumber, latestJobNumber } from '#database/reading/jobNumbers';
import { getSetting, isSettingOn } from '#session/codes';
import type { RawValue } from './itemRequest';

/** Whether the app assigns numbers to new items automatically. */
export const areItemNumbersAutomatic = (): boolean => isSettingOn('UseAutoInventoryNumbers');

/** Whether an item number is unique in the whole job. Otherwise each destination has its own numbers. */
export const isNumberUniqueInJob = (): boolean => getSetting('InventoryUniqueNumber').check('yes');

/**
 * An item number with 16 digits is a barcode that was scanned into the wrong field. Automatic numbers must not continue
 * after such a number.
 */
const SMALLEST_BARCODE = '1000000000000000';

/**
 * Returns the query for the highest item number in a job, after which new items are numbered. Numbers from
 * `SMALLEST_BARCODE` on don't count, because they are barcodes that were scanned into the wrong field. If the company
 * numbers the items for each destination separately, only the items for this destination count.
 */
export function createHighestNumberQuery(jobNumber: string, destination: string): StatementSpec {
  const [destinationCondition, ...values] = isNumberUniqueInJob()
    ? ['', latestJobNumber(jobNumber)]
    : [' AND rcto = ?', latestJobNumber(jobNumber), destination];
  return {
    query: `SELECT max(cast(rcno AS integer)) AS highest FROM Remcost
      WHERE rpidnumber = ?${destinationCondition}
      AND ${IS_NUMBERED_LINE} AND cast(rcno AS integer) < ${SMALLEST_BARCODE}`,
    values,
  };
}

/** Runs the query for the highest item number. Returns 0 if there are no numbers. */
const runHighestNumberQuery = async (spec: StatementSpec): Promise<number> =>
  (await database.qp<{ highest: number | null }>(spec))[0]?.highest ?? 0;

/**
 * Returns the highest item number in a job that other users of this device have assigned, if their items aren't sent to
 * the server yet. Each user has a separate database, so the current user would otherwise assign the same numbers again.
 */
async function readHighestUnsentNumber(
  jobNumber: string,
  destination: string,
  { alias: currentUserName }: Db,
): Promise<number> {
  // If the job has a temporary number, other users may have a different job with the same number.
  const userNames = isTemporaryJobNumber(jobNumber) ? [] : await database.userNames();
  const { query, values } = createHighestNumberQuery(jobNumber, destination);
  const highestNumbers = userNames.map(async (userName) => {
    if (userName === currentUserName || !(await database.countPendingChanges(userName))) return 0;
    const isUnsent = "tableID IN (SELECT sid FROM Sync WHERE stable = 'Remcost')";
    return runHighestNumberQuery({ query: `${query} AND ${isUnsent}`, values, db: database.getDb(userName) });
  });
  return Math.max(0, ...(await Promise.all(highestNumbers)));
}

/** Returns the highest item number in a job, including unsent items of other users of this device. */
export async function readHighestNumber(
  jobNumber: string,
  destination: string,
  db = database.getDb(),
): Promise<number> {
  const ownNumber = await runHighestNumberQuery({ ...createHighestNumberQuery(jobNumber, destination), db });
  // If another user's data can't be read, the current user can still add items.
  return Math.max(ownNumber, await readHighestUnsentNumber(jobNumber, destination, db).catch(() => 0));
}

/**
 * Returns the item numbers that the crew has scanned from unknown labels in a job. New items must not get these
 * numbers, because they belong to items that a colleague has added.
 */
export async function readNumbersOfUnknownItems(jobNumber: string, db?: Db): Promise<string[]> {
  const query = `SELECT rcno AS itemNumber FROM Remcost WHERE rpidnumber = ? AND ${IS_UNKNOWN_ITEM} AND rcno != ''`;
  const lines = await database.qp<{ itemNumber: string }>({ query, values: [latestJobNumber(jobNumber)], db });
  return lines.map(({ itemNumber }) => itemNumber);
}

/**
 * Returns the highest item number in a job. In spite of the name, this isn't the next free number. Returns an empty
 * text if new items get no number. `mode` is "A" for actual items and "E" for estimated ones, which have no numbers.
 */
export const nextNumber = async (jobNumber: string, destination = '', mode = 'A'): Promise<number | ''> =>
  areItemNumbersAutomatic() && ['A', ''].includes(mode) ? readHighestNumber(jobNumber, destination) : '';

/** Parses an item number exactly, because a scanned label can have more digits than a JavaScript number. */
const toExactNumber = (value: RawValue): bigint => BigInt(/^\s*-?\d+/.exec(String(value))?.[0] ?? 0);

/** Generates the item numbers after `last`, without those that are already in use. */
export function* freeNumbersAfter(last: RawValue, used: Iterable<number | string> = []): Generator<string, never> {
  const usedNumbers = new Set([...used].map(toExactNumber));
  for (let number = toExactNumber(last) + 1n; ; number++) if (!usedNumbers.has(number)) yield String(number);
}
