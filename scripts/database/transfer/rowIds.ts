import type { SqlRow, SqlValue, Statement } from '#device/sql/sql';

/**
 * New row ids for rows that come from another database.
 * An id that is only mentioned, because its row was deleted, gets a new one too: here the old one may name a stranger.
 */
export class RowIds {
  readonly #known = new Map<string, number>();
  readonly #last: Map<string, number>;

  /** Takes the highest row id that each table has ever used. */
  constructor(sequences: readonly SqlRow[]) {
    this.#last = new Map(sequences.map(({ name, seq }) => [String(name), Number(seq)]));
  }

  of(table: string, old: SqlValue): number {
    const key = `${table}/${old}`;
    const known = this.#known.get(key);
    if (known !== undefined) return known;
    const id = (this.#last.get(table) ?? 0) + 1;
    this.#known.set(key, id);
    this.#last.set(table, id);
    return id;
  }

  /** The row takes the id of one that is there already. */
  settle(table: string, old: SqlValue, id: number): void {
    this.#known.set(`${table}/${old}`, id);
  }

  /** Sees to it that the ids given out are never given out again. */
  keep(): Statement[] {
    return [...this.#last].map(([table, last]) => ({
      sql: 'UPDATE sqlite_sequence SET seq = max(seq, ?) WHERE name = ?',
      values: [last, table],
    }));
  }
}
