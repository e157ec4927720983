import { syncTables } from '#database/map/syncTables';
import { plainDates } from '#values/time/dates';
import { createCompanyData } from './company/company';
import type { OfficeRow } from './company/createRows';

/** What the office knows of a row beyond its cells. */
export interface StoredRow {
  row: OfficeRow;
  /** When it was changed last, as a sync token; empty while it is as the sample company has it. */
  changedAt: string;
  /** The staff code of who changed it last. */
  changedBy: string;
  /** Changed since it came. */
  isEdited: boolean;
  /** Deleted, but remembered: devices that hold the row must hear of it. */
  isDeleted: boolean;
}

/** Events are known on the device by their job, in the office each has a key. */
export const officeKeyColumn = (table: string): string =>
  table === 'Event' ? 'eid' : (syncTables[table]?.pk.split(',')[0] ?? 'id');

/** New keys begin at the clock, so that an office that was started again gives none that a device has already. */
const firstKey = () => Math.floor(Date.now() / 1000) - 1_577_836_800;
const firstJob = () => 20_000 + (Math.floor(Date.now() / 60_000) % 70_000);

/** All that the office holds. Rows are never changed in place. */
export class OfficeDatabase {
  #tables = new Map<string, Map<string, StoredRow>>();
  #day = '';
  /** Empty for the practice company. */
  company = '';
  #key = firstKey();
  #job = firstJob();

  /** Puts the sample company, or another one, back as it is today. */
  reset(company = ''): void {
    const isOther = company !== this.company;
    this.company = company;
    this.#tables.clear();
    this.#day = '';
    this.refreshSampleData(isOther);
  }

  /** On a new day, what nobody has touched moves on with the calendar. To phones, all that another company has is news. */
  refreshSampleData(isOther = false): void {
    const today = new Date();
    if (this.#day === plainDates.toIso(today)) return;
    const changed = this.#day || isOther ? plainDates.toToken() : '';
    this.#day = plainDates.toIso(today);
    for (const [table, rows] of Object.entries(createCompanyData(today, this.company))) {
      const storedRows = this.#table(table);
      for (const row of rows) {
        const key = row[officeKeyColumn(table)]!;
        const known = storedRows.get(key);
        if (!known?.changedBy)
          storedRows.set(key, { row, changedAt: changed, changedBy: '', isEdited: false, isDeleted: false });
      }
    }
  }

  tableNames = (): string[] => [...this.#tables.keys()];

  storedRows = (table: string): StoredRow[] => [...(this.#tables.get(table)?.values() ?? [])];

  rows = (table: string): OfficeRow[] =>
    this.storedRows(table)
      .filter(({ isDeleted }) => !isDeleted)
      .map(({ row }) => row);

  find = (table: string, key: string | undefined): StoredRow | undefined =>
    key ? this.#tables.get(table)?.get(key) : undefined;

  has = (table: string, key: string | undefined): boolean => this.find(table, key)?.isDeleted === false;

  createJobNumber = (): string => `R${this.#job++}`;

  /** Adds a row, or changes the cells given. A change brings a deleted row back: nobody's work is dropped. */
  save(table: string, cells: OfficeRow, by: string): StoredRow {
    const column = officeKeyColumn(table);
    const key = cells[column] || String(this.#key++);
    const known = this.find(table, key);
    const row: OfficeRow = { ...known?.row, ...cells, [column]: key };
    // A piece and its line have a number each.
    if (table === 'Reminvent') row.rcid ||= String(this.#key++);
    return this.#set(table, key, {
      row,
      changedAt: plainDates.toToken(),
      changedBy: by,
      isEdited: !!known,
      isDeleted: false,
    });
  }

  /** A job takes everything with it that belongs to it; what came for it since its end stays. */
  remove(table: string, key: string | undefined, by: string): StoredRow | undefined {
    const entry = this.find(table, key);
    if (entry?.isDeleted) return entry;
    if (entry && table === 'Removal') {
      for (const [name, { fk }] of Object.entries(syncTables)) {
        const rows = fk ? this.rows(name).filter((row) => row[fk] === key) : [];
        for (const row of rows) this.remove(name, row[officeKeyColumn(name)], by);
      }
    }
    return (
      entry && this.#set(table, key!, { ...entry, changedAt: plainDates.toToken(), changedBy: by, isDeleted: true })
    );
  }

  #set(table: string, key: string, entry: StoredRow): StoredRow {
    this.#table(table).set(key, entry);
    return entry;
  }

  #table(name: string): Map<string, StoredRow> {
    const table = this.#tables.get(name) ?? new Map<string, StoredRow>();
    this.#tables.set(name, table);
    return table;
  }
}
