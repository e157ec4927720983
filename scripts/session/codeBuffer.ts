import type { ReferenceRow } from './rows';

/** A row of the reference data, such as a setting, with the value that most callers need. */
interface BufferedCode {
  value: string;
  row: ReferenceRow;
}

/** For each type of reference data, such as "Setting", the function that reads its rows. */
export type CodesByType = Iterable<readonly [name: string, read: () => ReferenceRow[]]>;

/** The columns by which the rows of a type are found. For all other types, this is `ccode`. */
const keyColumns = new Map<string, 'cdesc' | 'cnumber'>([
  ['Destination', 'cdesc'],
  ['Vehicle', 'cnumber'],
  ['Object', 'cnumber'],
]);

const keyOf = (row: ReferenceRow): string => row[keyColumns.get(row.ctype) ?? 'ccode'] ?? '';

/**
 * Adds the value to a row of the reference data. For a setting, this is what the user has selected (`cvalue`), or the
 * default (`ckeyaction`). For all other types, it is the description.
 */
const toBufferedCode = (row: ReferenceRow): BufferedCode => ({
  value: (row.ctype === 'Setting' ? row.cvalue || row.ckeyaction : row.cdesc) ?? '',
  row,
});

/** The reference data of one type, such as all settings. */
interface CodeType {
  /** The rows by their keys. */
  entries: ReadonlyMap<string, BufferedCode>;
  /** The rows in the order in which they were read. */
  rows: ReferenceRow[];
}

/**
 * Wraps a function that reads the reference data of one type, so that it is only read when it is first needed. There
 * may be 20,000 rows, but the first page only needs a few dozen.
 */
function readOnFirstUse(read: () => ReferenceRow[]): () => CodeType {
  let codesOfType: CodeType | undefined;
  return () => {
    if (!codesOfType) {
      const rows = read();
      codesOfType = { rows, entries: new Map(rows.map((row) => [keyOf(row), toBufferedCode(row)])) };
    }
    return codesOfType;
  };
}

export type CodeBuffer = ReadonlyMap<string, () => CodeType>;

export const createCodeBuffer = (codesByType: CodesByType): CodeBuffer =>
  new Map([...codesByType].map(([name, read]) => [name, readOnFirstUse(read)]));
