import { syncTables } from '#database/map/syncTables';
import { dates } from '#values/time/dates';
import { companyOn } from './company/company';
import type { Cells } from './company/table';

/** What the office knows of a row beyond its cells. */
export interface Entry {
  row: Cells;
  /** When it was changed last, as a sync token; empty while it is as the sample company has it. */
  changed: string;
  /** The staff code of who changed it last. */
  by: string;
  /** Changed since it came. */
  edited: boolean;
  /** Deleted, but remembered: devices that hold the row must hear of it. */
  gone: boolean;
}

/** Events are known on the device by their job, in the office each has a key. */
export const keyColumn = (table: string): string =>
  table === 'Event' ? 'eid' : (syncTables[table]?.pk.split(',')[0] ?? 'id');

/** New keys begin at the clock, so that an office that was started again gives none that a device has already. */
const firstKey = () => Math.floor(Date.now() / 1000) - 1_577_836_800;
const firstJob = () => 20_000 + (Math.floor(Date.now() / 60_000) % 70_000);

/** All that the office holds. Rows are never changed in place. */
export class Books {
  #tables = new Map<string, Map<string, Entry>>();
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
    this.open(isOther);
  }

  /** On a new day, what nobody has touched moves on with the calendar. To phones, all that another company has is news. */
  open(isOther = false): void {
    const today = new Date();
    if (this.#day === dates.toIso(today)) return;
    const changed = this.#day || isOther ? dates.toToken() : '';
    this.#day = dates.toIso(today);
    for (const [table, rows] of Object.entries(companyOn(today, this.company))) {
      const entries = this.#table(table);
      for (const row of rows) {
        const key = row[keyColumn(table)]!;
        const known = entries.get(key);
        if (!known?.by) entries.set(key, { row, changed, by: '', edited: false, gone: false });
      }
    }
  }

  names = (): string[] => [...this.#tables.keys()];

  entries = (table: string): Entry[] => [...(this.#tables.get(table)?.values() ?? [])];

  rows = (table: string): Cells[] =>
    this.entries(table)
      .filter(({ gone }) => !gone)
      .map(({ row }) => row);

  find = (table: string, key: string | undefined): Entry | undefined =>
    key ? this.#tables.get(table)?.get(key) : undefined;

  has = (table: string, key: string | undefined): boolean => this.find(table, key)?.gone === false;

  newJobNumber = (): string => `R${this.#job++}`;

  /** Adds a row, or changes the cells given. A change brings a deleted row back: nobody's work is dropped. */
  save(table: string, cells: Cells, by: string): Entry {
    const column = keyColumn(table);
    const key = cells[column] || String(this.#key++);
    const known = this.find(table, key);
    const row: Cells = { ...known?.row, ...cells, [column]: key };
    // A piece and its line have a number each.
    if (table === 'Reminvent') row.rcid ||= String(this.#key++);
    return this.#set(table, key, { row, changed: dates.toToken(), by, edited: !!known, gone: false });
  }

  /** A job takes everything with it that belongs to it; what came for it since its end stays. */
  remove(table: string, key: string | undefined, by: string): Entry | undefined {
    const entry = this.find(table, key);
    if (entry?.gone) return entry;
    if (entry && table === 'Removal') {
      for (const [name, { fk }] of Object.entries(syncTables)) {
        const rows = fk ? this.rows(name).filter((row) => row[fk] === key) : [];
        for (const row of rows) this.remove(name, row[keyColumn(name)], by);
      }
    }
    return entry && this.#set(table, key!, { ...entry, changed: dates.toToken(), by, gone: true });
  }

  #set(table: string, key: string, entry: Entry): Entry {
    this.#table(table).set(key, entry);
    return entry;
  }

  #table(name: string): Map<string, Entry> {
    const table = this.#tables.get(name) ?? new Map<string, Entry>();
    this.#tables.set(name, table);
    return table;
  }
}
