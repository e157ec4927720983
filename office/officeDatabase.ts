import { syncTables } from '#database/map/syncTables';
import { plainDates } from '#values/time/dates';
import { createCompanyData } from './company/company';
import type { OfficeRow } from './company/createRows';

/** A row of the office, with what the synchronisation needs to know about it. */
export interface StoredRow {
  row: OfficeRow;
  /**
   * The time of the last change, in the form of a sync token. Is empty if the row is as it was when the office started.
   */
  changedAt: string;
  /** The staff code of the user who has made the last change. Is empty for the original data. */
  changedBy: string;
  /** Whether the row was changed after it was added. */
  isEdited: boolean;
  /** Whether the row was deleted. It is kept, because the devices that have the row must still delete it. */
  isDeleted: boolean;
}

/**
 * Returns the column with the key that the office gives to the rows of a table. Events are an exception in
 * `syncTables`: the app has no column for their keys, only for their jobs.
 */
export const officeKeyColumn = (table: string): string =>
  table === 'Event' ? 'eid' : (syncTables[table]?.pk.split(',')[0] ?? 'id');

/** The start of the year 2020 in seconds. */
const YEAR_2020 = 1_577_836_800;

/*
 * The first key and the first job number depend on the time, so that the office doesn't use them again after a restart.
 * Devices may still have the rows of the previous run.
 */
const createFirstKey = () => Math.floor(Date.now() / 1000) - YEAR_2020;
const createFirstJobNumber = () => 20_000 + (Math.floor(Date.now() / 60_000) % 70_000);

/** All data of the office, in memory. Rows are never changed in place, but replaced. */
export class OfficeDatabase {
  /** The rows by table and key. */
  #tables = new Map<string, Map<string, StoredRow>>();
  /** The day for which the original data was created, as an ISO date. */
  #sampleDay = '';
  /** The key of the present company in `companyNames`. Is empty for the practice company itself. */
  company = '';
  #nextKey = createFirstKey();
  #nextJobNumber = createFirstJobNumber();

  /** Deletes everything and restores the original data of the practice company, or of another one. */
  reset(company = ''): void {
    const isOtherCompany = company !== this.company;
    this.company = company;
    this.#tables.clear();
    this.#sampleDay = '';
    this.refreshSampleData(isOtherCompany);
  }

  /**
   * Moves the original data to the present day: on a new day, "today's" jobs get the new date. Rows that somebody has
   * changed stay as they are. Devices receive the moved rows as updates, and also all rows of another company.
   */
  refreshSampleData(isOtherCompany = false): void {
    const today = new Date();
    if (this.#sampleDay === plainDates.toIso(today)) return;
    const changedAt = this.#sampleDay || isOtherCompany ? plainDates.toToken() : '';
    this.#sampleDay = plainDates.toIso(today);
    for (const [table, rows] of Object.entries(createCompanyData(today, this.company))) {
      const storedRows = this.#getTable(table);
      for (const row of rows) {
        const key = row[officeKeyColumn(table)]!;
        const isChangedByUser = !!storedRows.get(key)?.changedBy;
        if (!isChangedByUser) storedRows.set(key, { row, changedAt, changedBy: '', isEdited: false, isDeleted: false });
      }
    }
  }

  tableNames = (): string[] => [...this.#tables.keys()];

  /** Returns all rows of a table, including those that were deleted. */
  storedRows = (table: string): StoredRow[] => [...(this.#tables.get(table)?.values() ?? [])];

  /** Returns the rows of a table that weren't deleted. */
  rows = (table: string): OfficeRow[] =>
    this.storedRows(table)
      .filter(({ isDeleted }) => !isDeleted)
      .map(({ row }) => row);

  /** Returns the row with this key, even if it was deleted. */
  find = (table: string, key: string | undefined): StoredRow | undefined =>
    key ? this.#tables.get(table)?.get(key) : undefined;

  has = (table: string, key: string | undefined): boolean => this.find(table, key)?.isDeleted === false;

  createJobNumber = (): string => `R${this.#nextJobNumber++}`;

  /**
   * Stores the given values of a row. If there is no row with this key, or no key, a row is added. If the row was
   * deleted in the meantime, it is restored, so that the work of the user who has changed it isn't lost.
   */
  save(table: string, values: OfficeRow, user: string): StoredRow {
    const keyColumn = officeKeyColumn(table);
    const key = values[keyColumn] || String(this.#nextKey++);
    const storedRow = this.find(table, key);
    const row: OfficeRow = { ...storedRow?.row, ...values, [keyColumn]: key };
    // An item of the inventory has a second key, which identifies its line.
    if (table === 'Reminvent') row.rcid ||= String(this.#nextKey++);
    return this.#set(table, key, {
      row,
      changedAt: plainDates.toToken(),
      changedBy: user,
      isEdited: !!storedRow,
      isDeleted: false,
    });
  }

  /**
   * Deletes a row. With a job, everything that belongs to it is deleted. If the job was already deleted, nothing
   * happens: rows that were added to it since then stay.
   */
  remove(table: string, key: string | undefined, user: string): StoredRow | undefined {
    const storedRow = this.find(table, key);
    if (!storedRow || storedRow.isDeleted) return storedRow;
    if (table === 'Removal') {
      for (const [partTable, { fk: jobColumn }] of Object.entries(syncTables)) {
        const rowsOfJob = jobColumn ? this.rows(partTable).filter((row) => row[jobColumn] === key) : [];
        for (const row of rowsOfJob) this.remove(partTable, row[officeKeyColumn(partTable)], user);
      }
    }
    return this.#set(table, key!, { ...storedRow, changedAt: plainDates.toToken(), changedBy: user, isDeleted: true });
  }

  #set(table: string, key: string, storedRow: StoredRow): StoredRow {
    this.#getTable(table).set(key, storedRow);
    return storedRow;
  }

  /** Returns the rows of a table by their keys. A table is created when it is first used. */
  #getTable(name: string): Map<string, StoredRow> {
    const table = this.#tables.get(name) ?? new Map<string, StoredRow>();
    this.#tables.set(name, table);
    return table;
  }
}
