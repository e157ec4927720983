import type { CodeRow } from './rows';

/** A code with the value that most callers need. */
interface BufferedCode {
  value: string;
  row: CodeRow;
}

/** For each type of code, such as "Setting", the function that reads its rows. */
export type CodesByType = Iterable<readonly [name: string, read: () => CodeRow[]]>;

/** The columns by which codes are found. For all other types, this is `ccode`. */
const keyColumns = new Map<string, 'cdesc' | 'cnumber'>([
  ['Destination', 'cdesc'],
  ['Vehicle', 'cnumber'],
  ['Object', 'cnumber'],
]);

const keyOf = (row: CodeRow): string => row[keyColumns.get(row.ctype) ?? 'ccode'] ?? '';

/**
 * Adds the value to a code. For a setting, this is the user's choice (`cvalue`), or the default (`ckeyaction`). For
 * other codes, it is the description.
 */
const toBufferedCode = (row: CodeRow): BufferedCode => ({
  value: (row.ctype === 'Setting' ? row.cvalue || row.ckeyaction : row.cdesc) ?? '',
  row,
});

/** The codes of one type. */
interface CodeType {
  /** The codes by their keys. */
  entries: ReadonlyMap<string, BufferedCode>;
  /** The codes in the order in which they were read. */
  rows: CodeRow[];
}

/**
 * Returns a function that reads the codes of a type when it is called for the first time. There may be 20,000 codes,
 * but the first page only needs a few dozen.
 */
function readOnFirstUse(read: () => CodeRow[]): () => CodeType {
  let codeType: CodeType | undefined;
  return () => {
    if (!codeType) {
      const rows = read();
      codeType = { rows, entries: new Map(rows.map((row) => [keyOf(row), toBufferedCode(row)])) };
    }
    return codeType;
  };
}

export type CodeBuffer = ReadonlyMap<string, () => CodeType>;

export const createCodeBuffer = (codesByType: CodesByType): CodeBuffer =>
  new Map([...codesByType].map(([name, read]) => [name, readOnFirstUse(read)]));
