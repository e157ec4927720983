import { type Db, database, type StatementSpec } from '#database/database';
import { IS_NUMBERED_LINE, IS_UNKNOWN_ITEM } from '#database/map/itemIndexes';
import { isTemporaryJobNumber, latestJobNumber } from '#database/reading/jobNumbers';
import { getSetting, isSettingOn } from '#session/codes';
import type { RawValue } from './itemRequest';

export const areItemNumbersAutomatic = (): boolean => isSettingOn('UseAutoInventoryNumbers');

/** If this is false, each destination has its own numbers. */
export const isNumberUniqueInJob = (): boolean => getSetting('InventoryUniqueNumber').check('yes');

/**
 * An item number with 16 digits is a barcode that was scanned into the wrong field. Automatic numbers must not continue
 * after such a number.
 */
const SMALLEST_BARCODE = '1000000000000000';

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

const runHighestNumberQuery = async (spec: StatementSpec): Promise<number> =>
  (await database.qp<{ highest: number | null }>(spec))[0]?.highest ?? 0;

/**
 * Each user of this device has a separate database. Without the items that the others haven't sent yet, the current
 * user would assign the same numbers again.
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

export async function readHighestNumber(
  jobNumber: string,
  destination: string,
  db = database.getDb(),
): Promise<number> {
  const ownNumber = await runHighestNumberQuery({ ...createHighestNumberQuery(jobNumber, destination), db });
  // If another user's data can't be read, the current user can still add items.
  return Math.max(ownNumber, await readHighestUnsentNumber(jobNumber, destination, db).catch(() => 0));
}

/** New items must not get these numbers, because they belong to items that a colleague has added. */
export async function readNumbersOfUnknownItems(jobNumber: string, db?: Db): Promise<string[]> {
  const query = `SELECT rcno AS itemNumber FROM Remcost WHERE rpidnumber = ? AND ${IS_UNKNOWN_ITEM} AND rcno != ''`;
  const lines = await database.qp<{ itemNumber: string }>({ query, values: [latestJobNumber(jobNumber)], db });
  return lines.map(({ itemNumber }) => itemNumber);
}

/**
 * In spite of its name, returns the highest number in use, or an empty text if new items get no number. `mode` is "A"
 * for actual items and "E" for estimated ones, which have no numbers.
 */
export const nextNumber = async (jobNumber: string, destination = '', mode = 'A'): Promise<number | ''> =>
  areItemNumbersAutomatic() && ['A', ''].includes(mode) ? readHighestNumber(jobNumber, destination) : '';

/** A scanned label can have more digits than a JavaScript number. */
const toExactNumber = (value: RawValue): bigint => BigInt(/^\s*-?\d+/.exec(String(value))?.[0] ?? 0);

export function* freeNumbersAfter(last: RawValue, used: Iterable<number | string> = []): Generator<string, never> {
  const usedNumbers = new Set([...used].map(toExactNumber));
  for (let number = toExactNumber(last) + 1n; ; number++) if (!usedNumbers.has(number)) yield String(number);
}
