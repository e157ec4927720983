/*
 * A diary entry that was created on this device has a temporary ID, such as "-123456789012", until the server gives it
 * another one. Hours, tasks, reviews and files refer to the entry by this ID. It is never sent to the server.
 *
 * `diary.add` leaves the ID empty until the server has sent one. So a payment without an ID isn't on the server yet.
 */

const TEMPORARY_ID_DIGITS = 12;
/** The last part of a GUID may look the same, but has a "-" and four hexadecimal characters before it. */
const TEMPORARY_ID_PATTERN = new RegExp(`(?<!-[\\da-f]{4})-\\d{${TEMPORARY_ID_DIGITS}}`, 'gi');

/** The columns that refer to diary entries. They may contain several IDs, or an ID as a part of a longer key. */
export const diaryIdColumns = ['ddid', 'rcdiary', 'clcredid', 'clcompositeid'] as const;

/** The ID is random, because a backup may be restored on another device, which has temporary IDs, too. */
export function createTemporaryDiaryId(): string {
  const digits = crypto.getRandomValues(new Uint32Array(2)).join('');
  return `-${digits.padStart(TEMPORARY_ID_DIGITS, '1').slice(-TEMPORARY_ID_DIGITS)}`;
}

/** Nothing is left of a temporary ID if the pattern is removed. The length excludes an empty text. */
export const isTemporaryDiaryId = (id: unknown): boolean =>
  typeof id === 'string' && id.length > TEMPORARY_ID_DIGITS && !id.replace(TEMPORARY_ID_PATTERN, '');

export function removeTemporaryIds<R extends object>(row: R): R {
  const values = row as Record<string, unknown>;
  const columnsToClean = diaryIdColumns.filter(
    (column) => String(values[column] ?? '').search(TEMPORARY_ID_PATTERN) >= 0,
  );
  if (!columnsToClean.length) return row;
  const cleanValues = columnsToClean.map((column) => [
    column,
    String(values[column]).replace(TEMPORARY_ID_PATTERN, ''),
  ]);
  return { ...row, ...Object.fromEntries(cleanValues) };
}
