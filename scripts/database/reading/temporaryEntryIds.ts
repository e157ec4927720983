/*
 * A diary entry made on the device goes by a key of the device's own until the office gives it another: hours, tasks,
 * reviews and files hang on it from the start. The office never hears of these keys.
 */

const DIGITS = 12;
/** The last part of a GUID may look the same, but for the four letters before it. */
const OWN = new RegExp(`(?<!-[\\da-f]{4})-\\d{${DIGITS}}`, 'gi');

/** Where entries are named, alone, in a list or as a part of a key. */
export const entryIdColumns = ['ddid', 'rcdiary', 'clcredid', 'clcompositeid'] as const;

/** Another one on every device, for backups carry it. */
export const createTemporaryEntryId = (): string =>
  `-${String(crypto.getRandomValues(new Uint32Array(2)).join(''))
    .padStart(DIGITS, '1')
    .slice(-DIGITS)}`;

export const isTemporaryEntryId = (key: unknown): boolean =>
  typeof key === 'string' && key.length > DIGITS && !key.replace(OWN, '');

/** The row as the office may read it. */
export function removeTemporaryIds<R extends object>(row: R): R {
  const cells = row as Record<string, unknown>;
  const own = entryIdColumns.filter((column) => String(cells[column] ?? '').search(OWN) >= 0);
  if (!own.length) return row;
  return { ...row, ...Object.fromEntries(own.map((column) => [column, String(cells[column]).replace(OWN, '')])) };
}
