import type { SqlRow, SqlValue, Statement } from '#device/sql/sql';

/**
 * Gives new row IDs to rows that are copied into a database, for example from a backup. Their old IDs may already
 * belong to other rows there. Rows that refer to each other, such as a photo and its item, stay connected: the same old
 * ID always gets the same new one.
 */
export class NewRowIds {
  /** By table and old ID, such as "Remcost/12". */
  readonly #newIds = new Map<string, number>();
  readonly #lastIds: Map<string, number>;
  readonly #areRowsFromThisDatabase: boolean;

  /** `sequences` are the rows of `sqlite_sequence`. They have the highest ID that each table has ever used. */
  constructor(sequences: readonly SqlRow[], { areRowsFromThisDatabase = false } = {}) {
    this.#areRowsFromThisDatabase = areRowsFromThisDatabase;
    this.#lastIds = new Map(sequences.map(({ name: table, seq: lastId }) => [String(table), Number(lastId)]));
  }

  newIdOf(table: string, oldId: SqlValue): number {
    const key = `${table}/${oldId}`;
    const existingNewId = this.#newIds.get(key);
    if (existingNewId !== undefined) return existingNewId;
    const newId = (this.#lastIds.get(table) ?? 0) + 1;
    this.#newIds.set(key, newId);
    this.#lastIds.set(table, newId);
    return newId;
  }

  /**
   * Returns the ID by which a copied row has to refer to another row, such as a photo to its item. Usually, the item is
   * copied as well, and this is its new ID. If only the photo is copied, but both were written in this very database,
   * the item still has its old ID. Otherwise, another row may have this ID here, so the reference gets an unused one.
   */
  resolveReference(table: string, oldId: SqlValue): SqlValue {
    const isCopied = this.#newIds.has(`${table}/${oldId}`);
    const keepsId = this.#areRowsFromThisDatabase && !isCopied;
    return keepsId ? oldId : this.newIdOf(table, oldId);
  }

  useExistingId(table: string, oldId: SqlValue, existingId: number): void {
    this.#newIds.set(`${table}/${oldId}`, existingId);
  }

  /** Tells the database which IDs were used, so that it doesn't give them to other rows. */
  prepareSequenceUpdates(): Statement[] {
    return [...this.#lastIds].map(([table, lastId]) => ({
      sql: 'UPDATE sqlite_sequence SET seq = max(seq, ?) WHERE name = ?',
      values: [lastId, table],
    }));
  }
}
