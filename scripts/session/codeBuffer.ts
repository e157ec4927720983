import type { ReferenceRow } from './rows';

interface BufferedCode {
  value: string;
  row: ReferenceRow;
}

/** For each type of reference data, such as "Setting", the function that reads its rows. */
export type CodesByType = Iterable<readonly [name: string, read: () => ReferenceRow[]]>;

/** The keys of all other types are in `ccode`. */
const keyColumns = new Map<string, 'cdesc' | 'cnumber'>([
  ['Destination', 'cdesc'],
  ['Vehicle', 'cnumber'],
  ['Object', 'cnumber'],
]);

const keyOf = (row: ReferenceRow): string => row[keyColumns.get(row.ctype) ?? 'ccode'] ?? '';

const toBufferedCode = (row: ReferenceRow): BufferedCode => ({
  value: (row.ctype === 'Setting' ? row.cvalue || row.ckeyaction : row.cdesc) ?? '',
  row,
});

interface CodeType {
  entries: ReadonlyMap<string, BufferedCode>;
  /** The rows in the order in which they were read. */
  rows: ReferenceRow[];
}

/** There may be 20,000 rows, but the first page only needs a few dozen. */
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
