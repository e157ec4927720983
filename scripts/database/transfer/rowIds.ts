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
  /** The rows were written in this very database, and not on another device. */
  readonly #areOwn: boolean;

  /** `sequences` has the highest ID that each table has ever used (`seq`), by its `name`. */
  constructor(sequences: readonly SqlRow[], areOwn = false) {
    this.#areOwn = areOwn;
    this.#lastIds = new Map(sequences.map(({ name, seq }) => [String(name), Number(seq)]));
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
   * Returns the new ID of a row to which another row refers. The row itself may not be copied. If it was written in
   * this database, it still exists here and keeps its ID. Otherwise, another row may have that ID here, so the
   * reference gets an unused one.
   */
  newIdOfReference(table: string, oldId: SqlValue): SqlValue {
    return this.#areOwn && !this.#newIds.has(`${table}/${oldId}`) ? oldId : this.newIdOf(table, oldId);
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
