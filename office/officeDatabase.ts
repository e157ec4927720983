import { syncTables } from '#database/map/syncTables';
import { plainDates } from '#values/time/dates';
import { createCompanyData } from './company/company';
import type { OfficeRow } from './company/createRows';

export interface StoredRow {
  row: OfficeRow;
  /** A sync token. Is empty if the row is as it was when the office started. */
  changedAt: string;
  /** A staff code. Is empty for the original data. */
  changedBy: string;
  /** Whether the row was changed after it was added. */
  isEdited: boolean;
  /** Deleted rows are kept, because the devices that have them must still delete them. */
  isDeleted: boolean;
}

/** In `syncTables`, events have no key of their own, but the number of their job. */
export const officeKeyColumn = (table: string): string =>
  table === 'Event' ? 'eid' : (syncTables[table]?.pk.split(',')[0] ?? 'id');

const YEAR_2020 = 1_577_836_800;

/*
 * The first key and the first job number depend on the time, so that the office doesn't use them again after a restart.
 * Devices may still have the rows of the previous run.
 */
const createFirstKey = () => Math.floor(Date.now() / 1000) - YEAR_2020;
const createFirstJobNumber = () => 20_000 + (Math.floor(Date.now() / 60_000) % 70_000);

/** Rows are never changed in place, but replaced. */
export class OfficeDatabase {
  /** By table and key. */
  #tables = new Map<string, Map<string, StoredRow>>();
  /** The day for which the original data was created, as an ISO date. */
  #sampleDay = '';
  /** The key of the present company in `companyNames`. Is empty for the practice company itself. */
  company = '';
  #nextKey = createFirstKey();
  #nextJobNumber = createFirstJobNumber();

  reset(company = ''): void {
    const isOtherCompany = company !== this.company;
    this.company = company;
    this.#tables.clear();
    this.#sampleDay = '';
    this.refreshSampleData(isOtherCompany);
  }

  /**
   * On a new day, "today's" jobs get the new date. Rows that somebody has changed stay as they are. Devices receive the
   * moved rows as updates, and also all rows of another company.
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

  /** Includes deleted rows. */
  storedRows = (table: string): StoredRow[] => [...(this.#tables.get(table)?.values() ?? [])];

  rows = (table: string): OfficeRow[] =>
    this.storedRows(table)
      .filter(({ isDeleted }) => !isDeleted)
      .map(({ row }) => row);

  /** Also finds deleted rows. */
  find = (table: string, key: string | undefined): StoredRow | undefined =>
    key ? this.#tables.get(table)?.get(key) : undefined;

  has = (table: string, key: string | undefined): boolean => this.find(table, key)?.isDeleted === false;

  createJobNumber = (): string => `R${this.#nextJobNumber++}`;

  /**
   * Adds a row if there is none with this key. Restores a deleted one, so that the work of the user who has changed it
   * isn't lost.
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
   * With a job, everything that belongs to it is deleted. If the job was already deleted, rows that were added to it
   * since then stay.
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

  #getTable(name: string): Map<string, StoredRow> {
    const table = this.#tables.get(name) ?? new Map<string, StoredRow>();
    this.#tables.set(name, table);
    return table;
  }
}
