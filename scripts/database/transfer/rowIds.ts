import type { SqlRow, SqlValue, Statement } from '#device/sql/sql';

/**
 * Gives new row IDs to rows that are copied into a database, for example from a backup. Their old IDs may already
 * belong to other rows there. Rows that refer to each other, such as a photo and its item, stay connected: the same old
 * ID always gets the same new one.
 */
export class NewRowIds {
  /** The new IDs by table and old ID, such as "Remcost/12". */
  readonly #newIds = new Map<string, number>();
  /** The highest ID that each table has ever used. */
  readonly #lastIds: Map<string, number>;
  /**
   * Whether the copied rows were written in this very database, and not on another device. If so, a row to which they
   * refer still has the same ID here, even if it isn't copied.
   */
  readonly #areRowsFromThisDatabase: boolean;

  /** `sequences` has the highest ID that each table has ever used (`seq`), by its `name`. */
  constructor(sequences: readonly SqlRow[], { areRowsFromThisDatabase = false } = {}) {
    this.#areRowsFromThisDatabase = areRowsFromThisDatabase;
    this.#lastIds = new Map(sequences.map(({ name: table, seq: lastId }) => [String(table), Number(lastId)]));
  }

  /** Returns the new ID of a copied row: the next one of its table, unless the row already has one. */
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
   * copied as well, and this is its new ID. If it isn't copied, but was written in this database, it still exists here
   * and keeps its old ID. Otherwise, another row may have the old ID here, so the reference gets an unused one.
   */
  resolveReference(table: string, oldId: SqlValue): SqlValue {
    const isCopied = this.#newIds.has(`${table}/${oldId}`);
    const keepsId = this.#areRowsFromThisDatabase && !isCopied;
    return keepsId ? oldId : this.newIdOf(table, oldId);
  }

  /** Gives a row the ID of an existing row, which it replaces. */
  useExistingId(table: string, oldId: SqlValue, existingId: number): void {
    this.#newIds.set(`${table}/${oldId}`, existingId);
  }

  /** Returns the statements that tell the database which IDs were used, so that it doesn't give them to other rows. */
  prepareSequenceUpdates(): Statement[] {
    return [...this.#lastIds].map(([table, lastId]) => ({
      sql: 'UPDATE sqlite_sequence SET seq = max(seq, ?) WHERE name = ?',
      values: [lastId, table],
    }));
  }
}
