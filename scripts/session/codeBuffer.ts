import type { CodeRow } from './rows';

interface Entry {
  value: string;
  row: CodeRow;
}

/** The rows of each kind, read when they are asked for. */
export type CodesByType = Iterable<readonly [name: string, read: () => CodeRow[]]>;

const keyColumns = new Map<string, 'cdesc' | 'cnumber'>([
  ['Destination', 'cdesc'],
  ['Vehicle', 'cnumber'],
  ['Object', 'cnumber'],
]);

const keyOf = (row: CodeRow): string => row[keyColumns.get(row.ctype) ?? 'ccode'] ?? '';

const entryOf = (row: CodeRow): Entry => ({
  value: (row.ctype === 'Setting' ? row.cvalue || row.ckeyaction : row.cdesc) ?? '',
  row,
});

/** The codes of one kind: by key, and all of them in the order in which they came. */
interface Kind {
  entries: ReadonlyMap<string, Entry>;
  rows: CodeRow[];
}

/** Laid out when somebody first asks for them: of 20,000 codes, the first page needs a few dozen. */
function laidOut(read: () => CodeRow[]): () => Kind {
  let kind: Kind | undefined;
  return () => {
    if (!kind) {
      const rows = read();
      kind = { rows, entries: new Map(rows.map((row) => [keyOf(row), entryOf(row)])) };
    }
    return kind;
  };
}

export type CodeBuffer = ReadonlyMap<string, () => Kind>;

export const createCodeBuffer = (kinds: CodesByType): CodeBuffer =>
  new Map([...kinds].map(([name, read]) => [name, laidOut(read)]));
