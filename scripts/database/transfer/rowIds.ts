import type { SqlRow, SqlValue, Statement } from '#device/sql/sql';

/** New row ids for rows that come from another database, or return to their own. */
export class NewRowIds {
  readonly #known = new Map<string, number>();
  readonly #last: Map<string, number>;

  readonly #areOwn: boolean;

  /** Takes the highest row id that each table has ever used, and whether the rows were written in this very database. */
  constructor(sequences: readonly SqlRow[], areOwn = false) {
    this.#areOwn = areOwn;
    this.#last = new Map(sequences.map(({ name, seq }) => [String(name), Number(seq)]));
  }

  newIdOf(table: string, old: SqlValue): number {
    const key = `${table}/${old}`;
    const known = this.#known.get(key);
    if (known !== undefined) return known;
    const id = (this.#last.get(table) ?? 0) + 1;
    this.#known.set(key, id);
    this.#last.set(table, id);
    return id;
  }

  /**
   * Of a row that another one names. Where it does not come along, it still stands in its own database;
   * in another one the old id may name a stranger.
   */
  newIdOfReference(table: string, old: SqlValue): SqlValue {
    return this.#areOwn && !this.#known.has(`${table}/${old}`) ? old : this.newIdOf(table, old);
  }

  /** The row takes the id of one that is there already. */
  useExistingId(table: string, old: SqlValue, id: number): void {
    this.#known.set(`${table}/${old}`, id);
  }

  /** Sees to it that the ids given out are never given out again. */
  prepareSequenceUpdates(): Statement[] {
    return [...this.#last].map(([table, last]) => ({
      sql: 'UPDATE sqlite_sequence SET seq = max(seq, ?) WHERE name = ?',
      values: [last, table],
    }));
  }
}
