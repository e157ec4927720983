import type { CodeRow } from './rows';

/** A row on its way into the buffer; the office marks those that it has deleted. */
export type IncomingCode = CodeRow & { DELETE?: boolean };

interface Entry {
  value: string;
  row: CodeRow;
}

/** The rows of each kind, read when they are asked for. */
export type CodeKinds = Iterable<readonly [name: string, read: () => readonly CodeRow[]]>;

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

/**
 * The codes of one kind: by key, and all of them in the order in which they came. They are laid out when somebody first
 * asks for them: of 20,000 codes, the first page needs a few dozen.
 */
class Kind {
  #read: (() => readonly CodeRow[]) | undefined;
  readonly #entries = new Map<string, Entry>();
  readonly #rows: CodeRow[] = [];

  constructor(read: () => readonly CodeRow[]) {
    this.#read = read;
  }

  #layOut(): void {
    const rows = this.#read?.() ?? [];
    this.#read = undefined;
    for (const row of rows) {
      this.#entries.set(keyOf(row), entryOf(row));
      this.#rows.push(row);
    }
  }

  get entries(): Map<string, Entry> {
    this.#layOut();
    return this.#entries;
  }

  get rows(): CodeRow[] {
    this.#layOut();
    return this.#rows;
  }
}

export type CodeBuffer = Map<string, Kind>;

export const buildBuffer = (kinds: CodeKinds): CodeBuffer =>
  new Map([...kinds].map(([name, read]) => [name, new Kind(read)]));

export function kindsOf(rows: Iterable<CodeRow>): CodeKinds {
  const kinds = new Map<string, CodeRow[]>();
  for (const row of rows) {
    const kind = kinds.get(row.ctype);
    if (kind) kind.push(row);
    else kinds.set(row.ctype, [row]);
  }
  return [...kinds].map(([name, own]) => [name, () => own] as const);
}

/** A key that has lost its row goes to the last namesake, if there is one. */
function passOn(kind: Kind, lost: Iterable<string>): void {
  const free = new Set([...lost].filter((key) => !kind.entries.has(key)));
  if (free.size) for (const row of kind.rows) if (free.has(keyOf(row))) kind.entries.set(keyOf(row), entryOf(row));
}

/** Takes rows out of a kind's list, in place because screens hold it. */
function remove(kind: Kind, isGone: (row: CodeRow) => boolean): void {
  const kept = kind.rows.filter((row) => !isGone(row));
  if (kept.length === kind.rows.length) return;
  const lost = [...kind.entries].filter(([, { row }]) => isGone(row)).map(([key]) => key);
  kind.rows.length = 0;
  for (const row of kept) kind.rows.push(row);
  for (const key of lost) kind.entries.delete(key);
  passOn(kind, lost);
}

/**
 * Puts rows in the places of their older selves: the row with the same `rowid`, else one with the same code
 * that is not itself among the newcomers.
 */
function replace(kind: Kind, rows: CodeRow[]): void {
  const ids = new Set(rows.map(({ rowid }) => rowid).filter(Boolean));
  const byId = new Map<string, number>();
  const byCode = new Map<string, number>();
  kind.rows.forEach(({ rowid, ccode }, place) => {
    if (ids.has(rowid)) byId.set(rowid, place);
    else byCode.set(ccode, place);
  });
  const lost: string[] = [];
  for (const row of rows) {
    const place = byId.get(row.rowid) ?? byCode.get(row.ccode) ?? kind.rows.length;
    const old = kind.rows[place];
    if (old && kind.entries.get(keyOf(old))?.row === old) {
      kind.entries.delete(keyOf(old));
      lost.push(keyOf(old));
    }
    kind.rows[place] = row;
    kind.entries.set(keyOf(row), entryOf(row));
    byCode.delete(row.ccode);
    if (row.rowid) byId.set(row.rowid, place);
  }
  passOn(kind, lost);
}

export function mergeBuffer(buffer: CodeBuffer, incoming: IncomingCode[]): void {
  const deleted = new Set(incoming.filter((row) => row.DELETE && row.rowid).map((row) => row.rowid));
  if (deleted.size) for (const kind of buffer.values()) remove(kind, (row) => deleted.has(row.rowid));
  for (const [name, fresh] of buildBuffer(kindsOf(incoming.filter((row) => !row.DELETE)))) {
    const known = buffer.get(name);
    if (known) replace(known, fresh.rows);
    else buffer.set(name, fresh);
  }
}
