import { syncTables } from '#database/map/syncTables';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import type { RowsByTable } from './company/company';
import type { OfficeRow } from './company/createRows';
import { type OfficeDatabase, officeKeyColumn, type StoredRow } from './officeDatabase';
import { bookPayments } from './prices';
import { createReplyRows } from './replyRows';
import type { StaffAccounts } from './staffAccounts';

/*
 * A device learns the key of a new row from the reply. If the reply is lost or only "TRUE", the device doesn't know the
 * key when it sends the row again. The office then has to recognise the row, otherwise it would have the row twice:
 *
 * | Sent again as … | It is the row that the same user has sent with the same …                             |
 * | --------------- | ------------------------------------------------------------------------------------- |
 * | added ("A")     | client ID. Without one: row ID on the device, and all values or the content of a file |
 * | changed ("M")   | row ID on the device, job and client ID. If there is none, the search is as for "A"   |
 * | deleted ("D")   | client ID. For a file: content, or else row ID on the device and job                  |
 */

interface ReceivedRow {
  table: string;
  /** A staff code. */
  user: string;
  /** The row ID on the device. Is empty if the row was sent at once and not by the regular sync. */
  tableID: string;
  values: OfficeRow;
}

/** A new row as the device has sent it, and the key that the office has given it. */
interface AddedRow extends ReceivedRow {
  key: string;
}

/** All devices count down from 999999, so two of them may use the same number for different jobs. */
const isTemporaryNumber = (jobNumber: string | undefined): boolean => /^9\d{5}$/.test(jobNumber ?? '');

/** A device creates the temporary ID from the number of the job: "ZZZZZR10234". */
const hasTemporaryInvoiceId = ({ ciinv = '' }: OfficeRow): boolean => ciinv.startsWith('ZZZZZ');

function needsKey(table: string, values: OfficeRow): boolean {
  if (table === 'Removal') return isTemporaryNumber(values.rnumber);
  const hasNoKey = ['', '0', undefined].includes(values[officeKeyColumn(table)]);
  return hasNoKey || (table === 'Custinvh' && hasTemporaryInvoiceId(values));
}

/** New rows may come with a key here. If two devices send the same key, the office has one row for both. */
const tablesWithDeviceKeys = ['Claimentity', 'Code', 'Custinvh'];

function removeSyncColumns(table: string, row: OfficeRow): OfficeRow {
  const { status, date, time, token } = syncTables[table]!;
  const syncColumns = new Set(['tableID', 'lastupdated', status, date, time, token]);
  return Object.fromEntries(Object.entries(row).filter(([column]) => !syncColumns.has(column)));
}

const omitColumn = (row: OfficeRow, omittedColumn: string): OfficeRow =>
  Object.fromEntries(Object.entries(row).filter(([column]) => column !== omittedColumn));

const findChanges = (oldRow: OfficeRow, newRow: OfficeRow): OfficeRow =>
  Object.fromEntries(Object.entries(newRow).filter(([column, value]) => (oldRow[column] ?? '') !== value));

/** The office may already have set a price for the earlier quantity. A new quantity needs a new price. */
const requestPriceAgain = (changes: OfficeRow, { rcprice }: OfficeRow): OfficeRow =>
  rcprice === PRICE_PENDING && (changes.rcest || changes.rcact) ? { ...changes, rcprice } : changes;

/** A missing value counts as an empty one. */
const hasSameValues = (row: OfficeRow, otherRow: OfficeRow): boolean =>
  [...new Set([...Object.keys(row), ...Object.keys(otherRow)])].every(
    (column) => (row[column] ?? '') === (otherRow[column] ?? ''),
  );

/** By these columns, a row is recognised even if the user has edited it before it is sent again. */
const identifyingColumns: Record<string, string> = {
  Remcost: 'rcunique',
  Reminvent: 'rcunique',
  Chat: 'guid',
  File: 'fidata',
};

export class ChangeReceiver {
  #database: OfficeDatabase;
  #staff: StaffAccounts;
  #addedRows: AddedRow[] = [];
  /** The office's numbers of new jobs, by user and temporary number, such as "JS/999999". */
  #jobNumbers = new Map<string, string>();
  /** The IDs of new invoices, by job. */
  #invoiceIds = new Map<string, string>();
  /** By the `guid` of the message. */
  #attachmentIds = new Map<string, Set<string>>();

  constructor(database: OfficeDatabase, staff: StaffAccounts) {
    this.#database = database;
    this.#staff = staff;
  }

  reset(): void {
    this.#addedRows = [];
    this.#jobNumbers.clear();
    this.#invoiceIds.clear();
    this.#attachmentIds.clear();
  }

  attachmentIdsOf = (guid = ''): string[] => [...(this.#attachmentIds.get(guid) ?? [])];

  /** Returns a staff code, because an e-mail itself only has an address. */
  senderOf = (mid = ''): string | undefined =>
    this.#addedRows.find(({ table, key }) => table === 'Chat' && key === mid)?.user;

  /** If the items of a new job arrive before the job itself, this reserves its number. */
  getOfficeJobNumber(user: string, jobNumber: string): string {
    if (!isTemporaryNumber(jobNumber)) return jobNumber;
    const jobId = `${user}/${jobNumber}`;
    const officeNumber = this.#jobNumbers.get(jobId) ?? this.#database.createJobNumber();
    this.#jobNumbers.set(jobId, officeNumber);
    return officeNumber;
  }

  /**
   * The new job has to be refused, because it would replace another customer's job. If the same user has added that
   * job, it is this one, sent again.
   */
  findTakenJobNumber({ Removal: jobs = [] }: RowsByTable, user: string): string | undefined {
    const wasAddedByUser = (jobNumber?: string) =>
      this.#addedRows.some((row) => row.table === 'Removal' && row.key === jobNumber && row.user === user);
    const jobWithTakenNumber = jobs.find(
      ({ rsyncstatus, rnumber }) =>
        rsyncstatus === 'A' && this.#database.find('Removal', rnumber) && !wasAddedByUser(rnumber),
    );
    return jobWithTakenNumber?.rnumber;
  }

  /** Returns the rows as the office has them now, each with the `tableID` by which the device recognises it. */
  store(records: RowsByTable, user: string): RowsByTable {
    const addedBefore = [...this.#addedRows];
    const reply: RowsByTable = {};
    // Jobs and invoices come first, because the other rows need their new numbers.
    const { Removal = [], Custinvh = [], ...otherRecords } = records;
    for (const [table, rows] of Object.entries({ Removal, Custinvh, ...otherRecords })) {
      if (!syncTables[table]) continue;
      reply[table] = rows.flatMap((row) => this.#storeRow(table, row, user, addedBefore));
    }
    return this.#updatePaidAmounts(reply);
  }

  /** The request may contain payments or charges, which change what was paid on the invoices. */
  #updatePaidAmounts(reply: RowsByTable): RowsByTable {
    const { Custinvh: invoices, Custinvd: charges = [], Diary: diaryEntries = [] } = reply;
    const rows = [...(invoices ?? []), ...charges, ...diaryEntries];
    const jobNumbers = new Set(rows.flatMap(({ rpidnumber }) => rpidnumber || []));
    for (const jobNumber of jobNumbers) bookPayments(this.#database, jobNumber);
    if (!invoices) return reply;
    const updatedInvoices = invoices.map((row) => ({ ...row, ...this.#database.find('Custinvh', row.ciinv)?.row }));
    return { ...reply, Custinvh: updatedInvoices };
  }

  /** `addedBefore` are the rows of earlier requests, because two equal rows in one request are two different rows. */
  #storeRow(table: string, sentRow: OfficeRow, user: string, addedBefore: AddedRow[]): OfficeRow[] {
    const status = sentRow[syncTables[table]!.status];
    const rowOfJob = this.#replaceJobNumber(table, removeSyncColumns(table, sentRow), user);
    const values = this.#replaceInvoiceId(table, rowOfJob);
    const receivedRow: ReceivedRow = { table, user, tableID: sentRow.tableID ?? '', values };
    if (status === 'D') {
      const deletedRow = this.#database.remove(table, this.#findKeyOfDeleted(receivedRow), user);
      if (table === 'File') this.#updateHasPhotos(deletedRow?.row.fimref, user);
      return [];
    }
    if (table === 'Code' && this.#database.find('Code', values.rowid)?.row.ctype === 'Setting') {
      this.#staff.saveSetting(user, values.rowid!, values.cvalue ?? '');
      return [];
    }
    const isAdded = status === 'A' && !tablesWithDeviceKeys.includes(table);
    const storedRow =
      isAdded || needsKey(table, values)
        ? this.#addRow(receivedRow, status === 'M' ? this.#findAddedRow(receivedRow) : undefined, addedBefore)
        : this.#changeRow(receivedRow, sentRow.lastupdated);
    if (table === 'Custinvh' && hasTemporaryInvoiceId(values))
      this.#invoiceIds.set(values.rpidnumber!, storedRow.row.ciinv!);
    if (table === 'File') {
      this.#updateHasPhotos(storedRow.row.fimref, user);
      const { guid } = values;
      if (guid) this.#attachmentIds.set(guid, new Set([...this.attachmentIdsOf(guid), storedRow.row.fiid!]));
    }
    return this.#createReply(table, storedRow, sentRow.tableID);
  }

  /** At first, colleagues only receive the item. They download its photos when they want to see them. */
  #updateHasPhotos(riid: string | undefined, user: string): void {
    const item = this.#database.find('Reminvent', riid);
    const rchasimage = this.#database.rows('File').some(({ fimref }) => fimref === riid) ? 'Yes' : '';
    if (item && !item.isDeleted && (item.row.rchasimage ?? '') !== rchasimage)
      this.#database.save('Reminvent', { riid: riid!, rchasimage }, user);
  }

  /** `lastupdated` is the time at which the user has edited the row. */
  #changeRow({ table, user, values }: ReceivedRow, lastupdated = ''): StoredRow {
    const storedRow = this.#database.find(table, values[officeKeyColumn(table)]!);
    const isUnchanged = !!storedRow && !storedRow.isDeleted && !Object.keys(findChanges(storedRow.row, values)).length;
    return isUnchanged ? storedRow : this.#database.save(table, { ...values, lastupdated }, user);
  }

  #replaceJobNumber(table: string, values: OfficeRow, user: string): OfficeRow {
    const jobColumn = syncTables[table]!.fk ?? 'rpidnumber';
    if (table === 'Removal' || !isTemporaryNumber(values[jobColumn])) return values;
    return { ...values, [jobColumn]: this.getOfficeJobNumber(user, values[jobColumn]!) };
  }

  #replaceInvoiceId(table: string, values: OfficeRow): OfficeRow {
    const ciinv = this.#invoiceIds.get(values.rpidnumber ?? '');
    return table !== 'Custinvh' && hasTemporaryInvoiceId(values) && ciinv ? { ...values, ciinv } : values;
  }

  #findKeyOfDeleted({ table, user, tableID, values }: ReceivedRow): string | undefined {
    if (!needsKey(table, values)) return values[officeKeyColumn(table)];
    const identifyingColumn = identifyingColumns[table] ?? '';
    const isSameFile = (addedRow: AddedRow) =>
      table === 'File' && addedRow.tableID === tableID && addedRow.values.rpidnumber === values.rpidnumber;
    const isSameRow = (addedRow: AddedRow) =>
      values[identifyingColumn]
        ? addedRow.values[identifyingColumn] === values[identifyingColumn]
        : isSameFile(addedRow);
    return this.#addedRows.findLast((row) => row.table === table && row.user === user && isSameRow(row))?.key;
  }

  /** The row ID alone isn't enough, because another device of the user may have a row with the same one. */
  #findAddedRow({ table, user, tableID, values }: ReceivedRow): AddedRow | undefined {
    const { fk: jobColumn = 'rnumber', clientIdColumn = jobColumn } = syncTables[table]!;
    const isSameRow = (addedRow: AddedRow) =>
      tableID &&
      addedRow.tableID === tableID &&
      [jobColumn, clientIdColumn].every((column) => addedRow.values[column] === values[column]);
    return this.#addedRows.findLast((row) => row.table === table && row.user === user && isSameRow(row));
  }

  /**
   * If the device sends the row again, only the values that it has changed since then are stored, because colleagues
   * may have edited the others.
   */
  #addRow(receivedRow: ReceivedRow, changedRow: AddedRow | undefined, addedBefore: AddedRow[]): StoredRow {
    const { table, user, values } = receivedRow;
    const keyColumn = officeKeyColumn(table);
    const earlierRow = changedRow ?? addedBefore.findLast((row) => this.#isSentAgain(row, receivedRow));
    const storedRow = earlierRow && this.#database.find(table, earlierRow.key);
    // The other rows of this request belong to this job, even if another device of the user has since used its number.
    if (earlierRow && table === 'Removal') this.#jobNumbers.set(`${user}/${values.rnumber}`, earlierRow.key);
    if (storedRow && hasSameValues(earlierRow.values, values)) return storedRow;
    // A key that the device has given is only used if no other row has it. With an empty key, the row gets a new one.
    const isKeyFree = !needsKey(table, values) && !this.#database.find(table, values[keyColumn]);
    const deviceKey = isKeyFree ? values[keyColumn]! : '';
    const key = earlierRow?.key ?? this.#findReservedKey(table, values, user) ?? deviceKey;
    const numberWithoutLetter: OfficeRow = table === 'Removal' ? { rnum: key.slice(1) } : {};
    const newValues = storedRow ? requestPriceAgain(findChanges(earlierRow.values, values), values) : values;
    const savedRow = this.#database.save(table, { ...newValues, ...numberWithoutLetter, [keyColumn]: key }, user);
    this.#addedRows.push({ ...receivedRow, key: savedRow.row[keyColumn]! });
    if (table === 'Chat' && !earlierRow) this.#deliverMessage(savedRow.row);
    return savedRow;
  }

  /** If two devices create an invoice for the same job, both get the same one, as long as it is open. */
  #findReservedKey(table: string, values: OfficeRow, user: string): string | undefined {
    if (table === 'Removal') return this.#createJobNumber(user, values.rnumber!);
    if (table !== 'Custinvh') return undefined;
    const invoice = this.#database.find(table, this.#invoiceIds.get(values.rpidnumber!))?.row;
    return invoice?.cihupdated === 'N' ? invoice.ciinv : undefined;
  }

  #deliverMessage({ mid: _mid, guid: _guid, ...message }: OfficeRow): void {
    const receivers = message.chtype === 'Message' ? (message.chto ?? '').split(/[,;]\s*/) : [];
    const staff = this.#database.rows('Code').filter(({ ctype }) => ctype === 'Payemp');
    for (const { ccode, cdesc, payid } of staff.filter((person) => receivers.includes(person.ccode!))) {
      const receiver = { chto: ccode!, chtoname: cdesc!, chtopayid: payid! };
      this.#database.save('Chat', { ...message, ...receiver, chfolder: 'inbox', chread: 'N' }, 'OFFICE');
    }
  }

  #isSentAgain(earlierRow: AddedRow, { table, user, tableID, values }: ReceivedRow): boolean {
    if (earlierRow.table !== table || earlierRow.user !== user) return false;
    // Compare the client ID first. After a backup was restored on another device, the row has another `tableID` there.
    const { clientIdColumn } = syncTables[table]!;
    if (clientIdColumn && values[clientIdColumn]) return values[clientIdColumn] === earlierRow.values[clientIdColumn];
    if (tableID && earlierRow.tableID && tableID !== earlierRow.tableID) return false;
    const identifyingColumn = identifyingColumns[table];
    if (identifyingColumn && (values[identifyingColumn] || earlierRow.values[identifyingColumn]))
      return values[identifyingColumn] === earlierRow.values[identifyingColumn];
    return hasSameValues(earlierRow.values, values);
  }

  /** If the reserved number already belongs to a job, the device has given its temporary number to a second job. */
  #createJobNumber(user: string, jobNumber: string): string {
    if (!isTemporaryNumber(jobNumber)) return jobNumber;
    const jobId = `${user}/${jobNumber}`;
    if (this.#database.find('Removal', this.#jobNumbers.get(jobId))) this.#jobNumbers.delete(jobId);
    return this.getOfficeJobNumber(user, jobNumber);
  }

  /** The reply has the whole row, because the device ignores the values of columns that it has changed meanwhile. */
  #createReply(table: string, storedRow: StoredRow, tableID: string | undefined): OfficeRow[] {
    const { row, isDeleted } = storedRow;
    if (!tableID || table === 'Event') return [];
    if (isDeleted) return createReplyRows(table, [storedRow]).map((keys) => ({ ...keys, tableID }));
    if (table === 'File') return [{ tableID, fiid: row.fiid! }];
    const { fk: jobColumn } = syncTables[table]!;
    // The answers for a day have a date in place of a job number. The device would take it for the number of a job.
    const hasNoJob = jobColumn && !this.#database.has('Removal', row[jobColumn]);
    return [{ ...(hasNoJob ? omitColumn(row, jobColumn) : row), tableID }];
  }
}
