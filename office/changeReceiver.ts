import { syncTables } from '#database/map/syncTables';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import type { RowsByTable } from './company/company';
import type { OfficeRow } from './company/createRows';
import { type OfficeDatabase, officeKeyColumn, type StoredRow } from './officeDatabase';
import { bookPayments } from './prices';
import { createReplyRows } from './replyRows';
import type { StaffAccounts } from './staffAccounts';

/** A row that a device has sent. */
interface ReceivedRow {
  table: string;
  /** The staff code of the sender. */
  user: string;
  /** The ID of the row on that device. Is empty if the row was sent at once and not by the regular sync. */
  tableID: string;
  values: OfficeRow;
}

/**
 * A row that a device has added, as it was sent, and the key that the office has given it. If the reply gets lost, the
 * device sends the row again. The office must then recognise it, otherwise it would have the row twice.
 */
interface AddedRow extends ReceivedRow {
  key: string;
}

/**
 * Whether a job's number is a temporary one, which the device has created. All devices count down from 999999, so two
 * of them may use the same number for different jobs.
 */
const isTemporaryNumber = (jobNumber: string | undefined): boolean => /^9\d{5}$/.test(jobNumber ?? '');

/** Whether an invoice, or a charge on it, has a temporary ID. The device creates it from the job: "ZZZZZR10234". */
const hasTemporaryInvoiceId = ({ ciinv = '' }: OfficeRow): boolean => ciinv.startsWith('ZZZZZ');

/** Whether the office has to give a key to the row: it has none, or a temporary one. */
function needsKey(table: string, values: OfficeRow): boolean {
  if (table === 'Removal') return isTemporaryNumber(values.rnumber);
  const hasNoKey = ['', '0', undefined].includes(values[officeKeyColumn(table)]);
  return hasNoKey || (table === 'Custinvh' && hasTemporaryInvoiceId(values));
}

/**
 * The tables in which a new row may come with its key. If two devices send the same key, the office has one row for
 * both.
 */
const tablesWithDeviceKeys = ['Claimentity', 'Code', 'Custinvh'];

/** Removes the columns that a device only needs for its own synchronisation, such as the status "A" of a new row. */
function removeSyncColumns(table: string, row: OfficeRow): OfficeRow {
  const { status, date, time, token } = syncTables[table]!;
  const syncColumns = new Set(['tableID', 'lastupdated', status, date, time, token]);
  return Object.fromEntries(Object.entries(row).filter(([column]) => !syncColumns.has(column)));
}

const omitColumn = (row: OfficeRow, omittedColumn: string): OfficeRow =>
  Object.fromEntries(Object.entries(row).filter(([column]) => column !== omittedColumn));

/** Returns the values in `newRow` that are different in `oldRow`. */
const findChanges = (oldRow: OfficeRow, newRow: OfficeRow): OfficeRow =>
  Object.fromEntries(Object.entries(newRow).filter(([column, value]) => (oldRow[column] ?? '') !== value));

/** Adds the request for a price to the changes of a line if its quantity has changed before the line got a price. */
const requestPriceAgain = (changes: OfficeRow, { rcprice }: OfficeRow): OfficeRow =>
  rcprice === PRICE_PENDING && (changes.rcest || changes.rcact) ? { ...changes, rcprice } : changes;

/** Whether two rows have the same values. A missing value counts as an empty one. */
const hasSameValues = (row: OfficeRow, otherRow: OfficeRow): boolean =>
  [...new Set([...Object.keys(row), ...Object.keys(otherRow)])].every(
    (column) => (row[column] ?? '') === (otherRow[column] ?? ''),
  );

/**
 * The columns by which a row is recognised, even if the user has edited it before it is sent again. In other tables,
 * all values are compared.
 */
const identifyingColumns: Record<string, string> = {
  Remcost: 'rcunique',
  Reminvent: 'rcunique',
  Chat: 'guid',
  File: 'fidata',
};

/** Stores the rows that devices send. */
export class ChangeReceiver {
  #database: OfficeDatabase;
  #staff: StaffAccounts;
  /** The rows that devices have added, the latest last. */
  #addedRows: AddedRow[] = [];
  /** The office's numbers of new jobs, by their user and temporary number, such as "JS/999999". */
  #jobNumbers = new Map<string, string>();
  /** The IDs of the invoices that devices have created, by job. */
  #invoiceIds = new Map<string, string>();
  /** The IDs of the files that were sent with a message, by the `guid` of the message. */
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

  /** Returns the IDs of the files that belong to a message. */
  attachmentIdsOf = (guid = ''): string[] => [...(this.#attachmentIds.get(guid) ?? [])];

  /** Returns the staff code of the user who has sent a message. In an e-mail itself, there is only their address. */
  senderOf = (mid = ''): string | undefined =>
    this.#addedRows.find(({ table, key }) => table === 'Chat' && key === mid)?.user;

  /**
   * Returns the office's number for a job that may still have a temporary number on the user's device. If the office
   * hasn't received the job yet, but only its items, this reserves a number for it.
   */
  getOfficeJobNumber(user: string, jobNumber: string): string {
    if (!isTemporaryNumber(jobNumber)) return jobNumber;
    const jobId = `${user}/${jobNumber}`;
    const officeNumber = this.#jobNumbers.get(jobId) ?? this.#database.createJobNumber();
    this.#jobNumbers.set(jobId, officeNumber);
    return officeNumber;
  }

  /**
   * Returns the number of a new job if another job already has this number. The new job must be refused then, because
   * it would replace the other customer. If the user has added the other job, it is the same one, sent again.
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

  /**
   * Stores the rows of a request. Returns the reply to them: the rows as the office has them now, each with the
   * `tableID` by which the device recognises its own row.
   */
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

  /**
   * Updates what was paid on the invoices of the jobs in the reply, because a request may contain payments or charges.
   * Returns the reply with the updated invoices.
   */
  #updatePaidAmounts(reply: RowsByTable): RowsByTable {
    const { Custinvh: invoices, Custinvd: charges = [], Diary: diaryEntries = [] } = reply;
    const rows = [...(invoices ?? []), ...charges, ...diaryEntries];
    const jobNumbers = new Set(rows.flatMap(({ rpidnumber }) => rpidnumber || []));
    for (const jobNumber of jobNumbers) bookPayments(this.#database, jobNumber);
    if (!invoices) return reply;
    const updatedInvoices = invoices.map((row) => ({ ...row, ...this.#database.find('Custinvh', row.ciinv)?.row }));
    return { ...reply, Custinvh: updatedInvoices };
  }

  /**
   * Adds, changes or deletes a row, as its status "A", "M" or "D" says. Returns the reply to it. `addedBefore` are the
   * rows of earlier requests: two equal rows in one request are two different rows.
   */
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

  /**
   * Notes in an item whether it has photos (`rchasimage`). The photos themselves aren't sent to colleagues. Their
   * devices receive the item, and download the photos when somebody wants to see them.
   */
  #updateHasPhotos(riid: string | undefined, user: string): void {
    const item = this.#database.find('Reminvent', riid);
    const rchasimage = this.#database.rows('File').some(({ fimref }) => fimref === riid) ? 'Yes' : '';
    if (item && !item.isDeleted && (item.row.rchasimage ?? '') !== rchasimage)
      this.#database.save('Reminvent', { riid: riid!, rchasimage }, user);
  }

  /** Changes a row that has a key of the office. `lastupdated` is the time at which the user has edited it. */
  #changeRow({ table, user, values }: ReceivedRow, lastupdated = ''): StoredRow {
    const storedRow = this.#database.find(table, values[officeKeyColumn(table)]!);
    const isUnchanged = !!storedRow && !storedRow.isDeleted && !Object.keys(findChanges(storedRow.row, values)).length;
    return isUnchanged ? storedRow : this.#database.save(table, { ...values, lastupdated }, user);
  }

  /** Replaces the temporary number of a new job in a row that belongs to it, such as an item. */
  #replaceJobNumber(table: string, values: OfficeRow, user: string): OfficeRow {
    const jobColumn = syncTables[table]!.fk ?? 'rpidnumber';
    if (table === 'Removal' || !isTemporaryNumber(values[jobColumn])) return values;
    return { ...values, [jobColumn]: this.getOfficeJobNumber(user, values[jobColumn]!) };
  }

  /** Replaces the temporary ID of a new invoice in the charges that belong to it. */
  #replaceInvoiceId(table: string, values: OfficeRow): OfficeRow {
    const ciinv = this.#invoiceIds.get(values.rpidnumber ?? '');
    return table !== 'Custinvh' && hasTemporaryInvoiceId(values) && ciinv ? { ...values, ciinv } : values;
  }

  /**
   * Returns the key of a row that a device has deleted. The device may have deleted it before it received the key. The
   * row is then found by the column that identifies it, and a file by its ID on the device.
   */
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

  /**
   * Finds the row that a device has changed without knowing its key, because the reply to the new row was only "TRUE".
   * The row has the same ID on the device as before. Its job and its client ID must also be the same, because another
   * device of the user may have a row with the same ID.
   */
  #findAddedRow({ table, user, tableID, values }: ReceivedRow): AddedRow | undefined {
    const { fk: jobColumn = 'rnumber', clientIdColumn = jobColumn } = syncTables[table]!;
    const isSameRow = (addedRow: AddedRow) =>
      tableID &&
      addedRow.tableID === tableID &&
      [jobColumn, clientIdColumn].every((column) => addedRow.values[column] === values[column]);
    return this.#addedRows.findLast((row) => row.table === table && row.user === user && isSameRow(row));
  }

  /**
   * Adds a row, unless the device has sent it before. In that case, only the values that have changed on the device
   * since then are stored, because colleagues may have edited the others. `changedRow` is the row that this one
   * changes, if that is already clear.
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

  /**
   * Returns the key for a new job or invoice, or `undefined` for all other rows. If two devices create an invoice for
   * the same job, both get the same one, as long as it is open.
   */
  #findReservedKey(table: string, values: OfficeRow, user: string): string | undefined {
    if (table === 'Removal') return this.#createJobNumber(user, values.rnumber!);
    if (table !== 'Custinvh') return undefined;
    const invoice = this.#database.find(table, this.#invoiceIds.get(values.rpidnumber!))?.row;
    return invoice?.cihupdated === 'N' ? invoice.ciinv : undefined;
  }

  /** Copies a message to the inboxes of the colleagues to whom it was sent. E-mails and text messages aren't copied. */
  #deliverMessage({ mid: _mid, guid: _guid, ...message }: OfficeRow): void {
    const receivers = message.chtype === 'Message' ? (message.chto ?? '').split(/[,;]\s*/) : [];
    const staff = this.#database.rows('Code').filter(({ ctype }) => ctype === 'Payemp');
    for (const { ccode, cdesc, payid } of staff.filter((person) => receivers.includes(person.ccode!))) {
      const receiver = { chto: ccode!, chtoname: cdesc!, chtopayid: payid! };
      this.#database.save('Chat', { ...message, ...receiver, chfolder: 'inbox', chread: 'N' }, 'OFFICE');
    }
  }

  /** Whether a device has sent a new row again, because it got no reply to `earlierRow`. */
  #isSentAgain(earlierRow: AddedRow, { table, user, tableID, values }: ReceivedRow): boolean {
    if (earlierRow.table !== table || earlierRow.user !== user) return false;
    // The client ID is compared first: after a backup was restored on another device, the row has another `tableID`
    // there.
    const { clientIdColumn } = syncTables[table]!;
    if (clientIdColumn && values[clientIdColumn]) return values[clientIdColumn] === earlierRow.values[clientIdColumn];
    if (tableID && earlierRow.tableID && tableID !== earlierRow.tableID) return false;
    const identifyingColumn = identifyingColumns[table];
    if (identifyingColumn && (values[identifyingColumn] || earlierRow.values[identifyingColumn]))
      return values[identifyingColumn] === earlierRow.values[identifyingColumn];
    return hasSameValues(earlierRow.values, values);
  }

  /**
   * Returns the office's number for a new job. If items of the job have arrived before it, this is the number that was
   * reserved then. If that number already belongs to a job, the device has used its temporary number again for another
   * job.
   */
  #createJobNumber(user: string, jobNumber: string): string {
    if (!isTemporaryNumber(jobNumber)) return jobNumber;
    const jobId = `${user}/${jobNumber}`;
    if (this.#database.find('Removal', this.#jobNumbers.get(jobId))) this.#jobNumbers.delete(jobId);
    return this.getOfficeJobNumber(user, jobNumber);
  }

  /**
   * Returns the reply to a row that was stored. It contains the whole row, because the device ignores the office's
   * values in columns that it has changed itself in the meantime. Of a file, only the key is sent.
   */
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
