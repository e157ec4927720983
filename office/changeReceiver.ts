import { syncTables } from '#database/map/syncTables';
import { PRICE_PENDING } from '#records/items/adding/itemFigures';
import type { RowsByTable } from './company/company';
import type { OfficeRow } from './company/createRows';
import { type OfficeDatabase, officeKeyColumn, type StoredRow } from './officeDatabase';
import { bookPayments } from './prices';
import { createReplyRows } from './replyRows';
import type { StaffAccounts } from './staffAccounts';

/** How a row came in: a device that missed our answer sends it again, and must not find it twice. */
interface Arrival {
  table: string;
  key: string;
  user: string;
  /** The row's number on that device; a copy sent at once, outside the sync, has none. */
  tableID: string;
  cells: OfficeRow;
}

/** Numbers that devices give to jobs until the office has given one; every device begins with the same. */
const isTemporary = (number: string | undefined): boolean => /^9\d{5}$/.test(number ?? '');

/** A device names a new invoice after its job. */
const isNewInvoice = ({ ciinv = '' }: OfficeRow): boolean => ciinv.startsWith('ZZZZZ');

/** A new job has a number, but one that the device made up; so has a new invoice. */
function isKeyless(table: string, cells: OfficeRow): boolean {
  if (table === 'Removal') return isTemporary(cells.rnumber);
  return ['', '0', undefined].includes(cells[officeKeyColumn(table)]) || (table === 'Custinvh' && isNewInvoice(cells));
}

/** The keys of these are not ours to give: added twice, such a row is still one. */
const namedOutside = ['Removal', 'Claimentity', 'Code', 'Custinvh'];

/** Times and marks of the device's own sync say nothing about the row. */
function withoutMarks(table: string, row: OfficeRow): OfficeRow {
  const { status, date, time, token } = syncTables[table]!;
  const marks = new Set(['tableID', 'lastupdated', status, date, time, token]);
  return Object.fromEntries(Object.entries(row).filter(([column]) => !marks.has(column)));
}

const without = (row: OfficeRow, column: string): OfficeRow =>
  Object.fromEntries(Object.entries(row).filter(([name]) => name !== column));

const changes = (before: OfficeRow, now: OfficeRow): OfficeRow =>
  Object.fromEntries(Object.entries(now).filter(([column, text]) => (before[column] ?? '') !== text));

/** A line without a price that comes again with another count asks for the price of that. */
const withPriceAsked = (changed: OfficeRow, { rcprice }: OfficeRow): OfficeRow =>
  rcprice === PRICE_PENDING && (changed.rcest || changed.rcact) ? { ...changed, rcprice } : changed;

const isSame = (one: OfficeRow, other: OfficeRow): boolean =>
  [...new Set([...Object.keys(one), ...Object.keys(other)])].every(
    (column) => (one[column] ?? '') === (other[column] ?? ''),
  );

/** By these a row is known again although it was edited in between; others are known by all that they say. */
const uniqueColumns: Record<string, string> = {
  Remcost: 'rcunique',
  Reminvent: 'rcunique',
  Chat: 'guid',
  File: 'fidata',
};

/** Takes in what devices send. */
export class ChangeReceiver {
  #books: OfficeDatabase;
  #staff: StaffAccounts;
  #arrivals: Arrival[] = [];
  #jobNumbers = new Map<string, string>();
  /** The invoices that devices have opened, by their jobs. */
  #invoices = new Map<string, string>();
  /** The keys of the files by the guid of their message: one file may go with several. */
  #enclosures = new Map<string, Set<string>>();

  constructor(books: OfficeDatabase, staff: StaffAccounts) {
    this.#books = books;
    this.#staff = staff;
  }

  reset(): void {
    this.#arrivals = [];
    this.#jobNumbers.clear();
    this.#invoices.clear();
    this.#enclosures.clear();
  }

  attachmentIdsOf = (guid = ''): string[] => [...(this.#enclosures.get(guid) ?? [])];

  /** Who has sent a message: an e-mail names no more than an address. */
  senderOf = (mid = ''): string | undefined =>
    this.#arrivals.find(({ table, key }) => table === 'Chat' && key === mid)?.user;

  /** The office's number for a job; items may come before their job does. */
  officeJobNumber(user: string, number: string): string {
    if (!isTemporary(number)) return number;
    const name = `${user}/${number}`;
    const known = this.#jobNumbers.get(name) ?? this.#books.createJobNumber();
    this.#jobNumbers.set(name, known);
    return known;
  }

  /** A new job that comes under the number of another one: taken in, it would replace that customer. */
  findTakenJobNumber({ Removal = [] }: RowsByTable, user: string): string | undefined {
    const isOwn = (number?: string) =>
      this.#arrivals.some(({ table, key, user: sender }) => table === 'Removal' && key === number && sender === user);
    const taken = Removal.find(
      ({ rsyncstatus, rnumber }) => rsyncstatus === 'A' && this.#books.find('Removal', rnumber) && !isOwn(rnumber),
    );
    return taken?.rnumber;
  }

  /** Stores the rows of a message; the result tells the device, by its own row numbers, what became of them. */
  store(records: RowsByTable, user: string): RowsByTable {
    const before = [...this.#arrivals];
    const answers: RowsByTable = {};
    const { Removal = [], Custinvh = [], ...others } = records;
    for (const [table, rows] of Object.entries({ Removal, Custinvh, ...others })) {
      if (!syncTables[table]) continue;
      answers[table] = rows.flatMap((row) => this.#take(table, row, user, before));
    }
    return this.#withBookings(answers);
  }

  /** An invoice may come together with what was paid on it: its answer says so. */
  #withBookings(answers: RowsByTable): RowsByTable {
    const { Custinvh, Custinvd = [], Diary = [] } = answers;
    const jobs = new Set([Custinvh ?? [], Custinvd, Diary].flat().flatMap(({ rpidnumber }) => rpidnumber || []));
    for (const job of jobs) bookPayments(this.#books, job);
    const booked = Custinvh?.map((row) => ({ ...row, ...this.#books.find('Custinvh', row.ciinv)?.row }));
    return booked ? { ...answers, Custinvh: booked } : answers;
  }

  #take(table: string, sent: OfficeRow, user: string, before: Arrival[]): OfficeRow[] {
    const cells = this.#underOwnInvoice(table, this.#renumber(table, withoutMarks(table, sent), user));
    const arrival = { table, user, tableID: sent.tableID ?? '', cells };
    const { status } = syncTables[table]!;
    if (sent[status] === 'D') {
      const removed = this.#books.remove(table, this.#keyOfDeleted(arrival), user);
      if (table === 'File') this.#notePhotos(removed?.row.fimref, user);
      return [];
    }
    if (table === 'Code' && this.#books.find('Code', cells.rowid)?.row.ctype === 'Setting') {
      this.#staff.saveSetting(user, cells.rowid!, cells.cvalue ?? '');
      return [];
    }
    const isAdded = sent[status] === 'A' && (table === 'Removal' || !namedOutside.includes(table));
    const entry =
      isAdded || isKeyless(table, cells)
        ? this.#add(arrival, sent[status] === 'M' ? this.#firstOf(arrival) : undefined, before)
        : this.#change(arrival, sent.lastupdated);
    if (table === 'Custinvh' && isNewInvoice(cells)) this.#invoices.set(cells.rpidnumber!, entry.row.ciinv!);
    if (table === 'File') this.#notePhotos(entry.row.fimref, user);
    if (table === 'File' && cells.guid)
      this.#enclosures.set(cells.guid, new Set([...this.attachmentIdsOf(cells.guid), entry.row.fiid!]));
    return this.#answer(table, entry, sent.tableID);
  }

  /** Colleagues learn with the piece that there are photos of it, and ask for them when they want to see them. */
  #notePhotos(riid: string | undefined, user: string): void {
    const piece = this.#books.find('Reminvent', riid);
    const rchasimage = this.#books.rows('File').some(({ fimref }) => fimref === riid) ? 'Yes' : '';
    if (piece && !piece.isDeleted && (piece.row.rchasimage ?? '') !== rchasimage)
      this.#books.save('Reminvent', { riid: riid!, rchasimage }, user);
  }

  /** The office stores what it is sent, with the time at which its sender had edited it. */
  #change({ table, user, cells }: Omit<Arrival, 'key'>, lastupdated = ''): StoredRow {
    const stored = this.#books.find(table, cells[officeKeyColumn(table)]!);
    const isChanged = !stored || stored.isDeleted || Object.keys(changes(stored.row, cells)).length > 0;
    return isChanged ? this.#books.save(table, { ...cells, lastupdated }, user) : stored;
  }

  /** What belongs to a job made on the device comes under the number it has there. */
  #renumber(table: string, cells: OfficeRow, user: string): OfficeRow {
    const column = syncTables[table]!.fk ?? 'rpidnumber';
    if (table === 'Removal' || !isTemporary(cells[column])) return cells;
    return { ...cells, [column]: this.officeJobNumber(user, cells[column]!) };
  }

  /** The charges of a new invoice name it as the device does. */
  #underOwnInvoice(table: string, cells: OfficeRow): OfficeRow {
    const ciinv = this.#invoices.get(cells.rpidnumber ?? '');
    return table !== 'Custinvh' && isNewInvoice(cells) && ciinv ? { ...cells, ciinv } : cells;
  }

  /** A row that was deleted before the device heard of its key is known by its mark, a file by its number there. */
  #keyOfDeleted({ table, user, tableID, cells }: Omit<Arrival, 'key'>): string | undefined {
    if (!isKeyless(table, cells)) return cells[officeKeyColumn(table)];
    const unique = uniqueColumns[table] ?? '';
    const isSameFile = ({ tableID: number, cells: before }: Arrival) =>
      table === 'File' && number === tableID && before.rpidnumber === cells.rpidnumber;
    const isIt = (earlier: Arrival) => (cells[unique] ? earlier.cells[unique] === cells[unique] : isSameFile(earlier));
    return this.#arrivals.findLast((earlier) => earlier.table === table && earlier.user === user && isIt(earlier))?.key;
  }

  /** A device that heard no more than "TRUE" changes its row without a key: it is the one with its number there. */
  #firstOf({ table, user, tableID, cells }: Omit<Arrival, 'key'>): Arrival | undefined {
    const { fk = 'rnumber', clientIdColumn = fk } = syncTables[table]!;
    // Another device of the user counts its rows from 1 as well.
    const isIt = (earlier: Arrival) =>
      tableID &&
      earlier.tableID === tableID &&
      [fk, clientIdColumn].every((column) => earlier.cells[column] === cells[column]);
    return this.#arrivals.findLast((earlier) => earlier.table === table && earlier.user === user && isIt(earlier));
  }

  /**
   * What comes as new gets a key of its own, even if it names one that is taken. A row sent again brings only what was
   * changed on the device since: colleagues may have worked on the rest.
   */
  #add(arrival: Omit<Arrival, 'key'>, first: Arrival | undefined, before: Arrival[]): StoredRow {
    const { table, user, cells } = arrival;
    const column = officeKeyColumn(table);
    const known = first ?? before.findLast((earlier) => this.#isAgain(earlier, arrival));
    const stored = known && this.#books.find(table, known.key);
    // What follows in the message is this job's, even if another device of the user has used the number since.
    if (known && table === 'Removal') this.#jobNumbers.set(`${user}/${cells.rnumber}`, known.key);
    if (stored && isSame(known.cells, cells)) return stored;
    const wished = isKeyless(table, cells) || this.#books.find(table, cells[column]) ? '' : cells[column]!;
    const key = known?.key ?? this.#keyFor(table, cells, user) ?? wished;
    const numbers: OfficeRow = table === 'Removal' ? { rnum: key.slice(1) } : {};
    const written = stored ? withPriceAsked(changes(known.cells, cells), cells) : cells;
    const entry = this.#books.save(table, { ...written, ...numbers, [column]: key }, user);
    this.#arrivals.push({ ...arrival, key: entry.row[column]! });
    if (table === 'Chat' && !known) this.#deliver(entry.row);
    return entry;
  }

  /** The first charges of two devices come to one invoice, as long as it is open. */
  #keyFor(table: string, cells: OfficeRow, user: string): string | undefined {
    if (table === 'Removal') return this.#newJob(user, cells.rnumber!);
    const invoice = table === 'Custinvh' && this.#books.find(table, this.#invoices.get(cells.rpidnumber!))?.row;
    return invoice && invoice.cihupdated === 'N' ? invoice.ciinv : undefined;
  }

  /** A message to colleagues lands in their inboxes; e-mails and text messages leave the house. */
  #deliver({ mid: _mid, guid: _guid, ...message }: OfficeRow): void {
    const staff = this.#books.rows('Code').filter(({ ctype }) => ctype === 'Payemp');
    const names = message.chtype === 'Message' ? (message.chto ?? '').split(/[,;]\s*/) : [];
    for (const { ccode, cdesc, payid } of staff.filter((person) => names.includes(person.ccode!))) {
      const address = { chto: ccode!, chtoname: cdesc!, chtopayid: payid! };
      this.#books.save('Chat', { ...message, ...address, chfolder: 'inbox', chread: 'N' }, 'OFFICE');
    }
  }

  #isAgain(earlier: Arrival, { table, user, tableID, cells }: Omit<Arrival, 'key'>): boolean {
    if (earlier.table !== table || earlier.user !== user) return false;
    // Its user may have carried it to another device in a backup: there it has another number.
    const { clientIdColumn: mark } = syncTables[table]!;
    if (mark && cells[mark]) return cells[mark] === earlier.cells[mark];
    if (tableID && earlier.tableID && tableID !== earlier.tableID) return false;
    const unique = uniqueColumns[table];
    if (unique && (cells[unique] || earlier.cells[unique])) return cells[unique] === earlier.cells[unique];
    return isSame(earlier.cells, cells);
  }

  /** A number that was given to the items of this job already, or a fresh one: devices use theirs again. */
  #newJob(user: string, temporary: string): string {
    if (!isTemporary(temporary)) return temporary;
    const name = `${user}/${temporary}`;
    if (this.#books.find('Removal', this.#jobNumbers.get(name))) this.#jobNumbers.delete(name);
    return this.officeJobNumber(user, temporary);
  }

  /** Whole rows go back, because a device leaves out the office's values where it has unsent ones of its own. */
  #answer(table: string, entry: StoredRow, tableID: string | undefined): OfficeRow[] {
    const { row, isDeleted } = entry;
    if (!tableID || table === 'Event') return [];
    if (isDeleted) return createReplyRows(table, [entry]).map((keys) => ({ ...keys, tableID }));
    if (table === 'File') return [{ tableID, fiid: row.fiid! }];
    const { fk } = syncTables[table]!;
    // Day reviews and the like stand under a key that is no job; the device would make a job of it.
    const isJobless = fk && !this.#books.has('Removal', row[fk]);
    return [{ ...(isJobless ? without(row, fk) : row), tableID }];
  }
}
