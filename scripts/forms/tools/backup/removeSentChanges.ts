import { isUnsentMessage } from '#core/mail/outbox';
import { isSameValue } from '#core/sync/receiving/keys';
import { message } from '#core/view/dialogs/message';
import { database, type ExportedData, type TableName } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import { groupByTable } from '#database/transfer/transfer';
import { isValidKey } from '#values/varcheck';

/*
 * A backup contains the changes that were not sent when it was made. Most of them have been sent since. If they were
 * imported, they would be sent again, and the server would have the same hours or the same job twice. So some rows are
 * left out:
 *
 * | Row of the backup                | Is the row imported?                                                    |
 * | -------------------------------- | ----------------------------------------------------------------------- |
 * | with a change that wasn't sent   | yes, together with the change                                           |
 * | that was new, and was sent since | no, because the next download brings it back                            |
 * | any other                        | yes, unless the backup is from this database, and the row is still here |
 *
 * If a new job was sent since, its items and other rows aren't imported either. Reference data is always imported.
 */

type Row = Record<string, unknown>;
type RowsByTable = ReadonlyMap<string, readonly Row[]>;

/** Reads the rows of this device, not those of the backup. */
async function readRows(table: string, column: string, values: unknown[]): Promise<Row[]> {
  const conditions = [{ name: column as never, op: 'in', val: values as string[] }] as const;
  return values.length ? ((await database.q({ table: table as TableName, conditions })) as object[] as Row[]) : [];
}

const createRowKey = (table: unknown, id: unknown): string => `${table}/${id}`;

function hasServerKey(table: string, row: Row): boolean {
  const keyColumns = syncTables[table]!.pk.split(',');
  const isFlag = (column: string) => column === 'rcinvent'; // "Y" for items of the inventory
  return keyColumns.some((column) => !isFlag(column) && isValidKey(row[column]));
}

/**
 * Whether the backup was made from the database that is open now, and this database hasn't been emptied since. If so,
 * the last events of the backup are also in the event log of this device, with the same row ID, time and text.
 */
async function isSameDatabase(eventsInBackup: readonly Row[]): Promise<boolean> {
  const lastEvents = eventsInBackup.slice(-50);
  const eventIds = lastEvents.map(({ tableID }) => tableID);
  const eventsOfDevice = await readRows('Event', 'tableID', eventIds);
  const fingerprintOf = ({ tableID, edateutc: day, etimeutc: time, ebrief: text }: Row) =>
    [tableID, day, time, text].join('/');
  const fingerprints = new Set(eventsOfDevice.map(fingerprintOf));
  return lastEvents.some((event) => event.etimeutc && fingerprints.has(fingerprintOf(event)));
}

/** The app calculates these columns, so they may have changed although nobody has edited the row. */
const calculatedColumns = ['ddnotified', 'rixpackages', 'rmeters', 'rkgs', 'rlbs'];

/**
 * Compares the client IDs. In tables without them, compares all columns except for those that the server or the app
 * sets.
 */
function isSameRecord(table: string, row: Row, stored: Row): boolean {
  const { clientIdColumn, ignore: columnsOfServer } = syncTables[table]!;
  if (clientIdColumn && row[clientIdColumn]) return row[clientIdColumn] === stored[clientIdColumn];
  const ignoredColumns = new Set([
    ...columnsOfServer,
    'groupId',
    'lastupdated',
    'rnum',
    'fifilename',
    'fimref',
    ...calculatedColumns,
  ]);
  return Object.entries(row).every(
    ([column, value]) => ignoredColumns.has(column) || isSameValue(stored[column], value),
  );
}

/**
 * Another device may have sent a new row of the backup. Then this device has received a row with the same client ID and
 * with a key from the server.
 */
async function findClientIdsOnServer(table: string, newRows: readonly Row[]): Promise<Set<unknown>> {
  const { clientIdColumn } = syncTables[table]!;
  if (!clientIdColumn) return new Set();
  const clientIds = newRows.flatMap((row) => row[clientIdColumn] || []);
  const rowsOfDevice = await readRows(table, clientIdColumn, clientIds);
  const rowsOnServer = rowsOfDevice.filter((row) => hasServerKey(table, row));
  return new Set(rowsOnServer.map((row) => row[clientIdColumn]));
}

/**
 * Returns the keys of rows whose changes the server certainly has. `importBackup` has checked that this device has no
 * unsent changes now. So if the backup was made from its database, and the row still exists, the change was sent since.
 */
async function findSentRows(
  backup: RowsByTable,
  changeLog: readonly Row[],
  isFromThisDatabase: boolean,
): Promise<Set<string>> {
  const sentRows = new Set<string>();
  const changedTables = new Set(changeLog.map(({ stable: table }) => String(table)));
  changedTables.delete('Code'); // reference data is always imported
  for (const table of changedTables) {
    const changes = changeLog.filter(({ stable: changedTable }) => changedTable === table);
    const additions = changes.filter(({ sstatus: status }) => status === 'A');
    const deletions = changes.filter(({ sstatus: status }) => status === 'D');
    const newIds = new Set(additions.map(({ sid: rowId }) => String(rowId)));
    const changedIds = new Set(changes.map(({ sid: rowId }) => String(rowId)));
    const isNew = (row: Row) => newIds.has(String(row.tableID));
    const changedRows = (backup.get(table) ?? []).filter(({ tableID }) => changedIds.has(String(tableID)));
    const storedRows = isFromThisDatabase ? await readRows(table, 'tableID', [...changedIds]) : [];
    const storedRowsById = new Map(storedRows.map((row) => [row.tableID, row]));
    const { clientIdColumn = '' } = syncTables[table]!;
    const clientIdsOnServer = await findClientIdsOnServer(table, changedRows.filter(isNew));
    for (const row of changedRows) {
      const storedRow = storedRowsById.get(row.tableID);
      // A new row also has to be the same record, because another row may have got its row ID since.
      const isSentByThisDevice = storedRow && (!isNew(row) || isSameRecord(table, row, storedRow));
      const isSentByAnyDevice = isNew(row) && clientIdsOnServer.has(row[clientIdColumn]);
      if (isSentByThisDevice || isSentByAnyDevice) sentRows.add(createRowKey(table, row.tableID));
    }
    if (isFromThisDatabase) for (const { sid: rowId } of deletions) sentRows.add(createRowKey(table, rowId));
  }
  return sentRows;
}

async function readExistingRowKeys(backup: RowsByTable): Promise<Set<string>> {
  const rowKeys = new Set<string>();
  for (const table of backup.keys()) {
    const rows = await database.q({ table: table as TableName, fields: ['tableID'] });
    for (const { tableID } of rows) rowKeys.add(createRowKey(table, tableID));
  }
  return rowKeys;
}

/** The change log has no entries for messages, because they are in the outbox until they are sent. */
function createOutboxChanges(backup: RowsByTable): Row[] {
  const messages = backup.get('Chat') ?? [];
  const unsentMessages = messages.filter(({ chfolder: folder, mid: serverKey }) =>
    isUnsentMessage({ chfolder: String(folder), mid: String(serverKey ?? '') }),
  );
  return unsentMessages.map(({ tableID }) => ({ stable: 'Chat', sid: tableID, sstatus: 'A' })); // "A": added
}

const WERE_CHANGES_SENT_QUESTION =
  'Changes in this backup that were not sent when it was made: %1. Have they been sent since, from this device or another one?';

/** Returns undefined if the user cancels. */
async function askWhetherSent(changeCount: number): Promise<boolean | undefined> {
  const options = { buttons: 'Yes,No,Cancel', params: changeCount, title: 'Import Backup' };
  const pressedButton = await message.confirm(WERE_CHANGES_SENT_QUESTION, options);
  if (pressedButton === 1) return true;
  return pressedButton === 2 ? false : undefined;
}

interface RemainingData {
  data: ExportedData;
  isSameDatabase: boolean;
}

/** If the device can't find out whether a change was sent, asks the user. Returns undefined if they cancel. */
export async function removeSentChanges(data: ExportedData): Promise<RemainingData | undefined> {
  const backup: RowsByTable = groupByTable(data);
  const loggedChanges = (backup.get('Sync') ?? []).filter(({ stable: table }) => table !== 'Event');
  const changeLog = [...loggedChanges, ...createOutboxChanges(backup)];
  const isFromThisDatabase = await isSameDatabase(backup.get('Event') ?? []);
  const sentRows = await findSentRows(backup, changeLog, isFromThisDatabase);
  const keyOfChange = ({ stable: table, sid: rowId }: Row) => createRowKey(table, rowId);
  const changedRows = changeLog.map(keyOfChange);
  const uncertainRows = new Set(changedRows.filter((rowKey) => !sentRows.has(rowKey)));
  if (uncertainRows.size) {
    // Count the changes, not the rows, because the user has seen the same number when signing out.
    const uncertainChanges = changedRows.filter((rowKey) => uncertainRows.has(rowKey));
    const wereSent = await askWhetherSent(uncertainChanges.length);
    if (wereSent === undefined) return undefined;
    if (wereSent) for (const rowKey of uncertainRows) sentRows.add(rowKey);
  }
  const additions = changeLog.filter(({ sstatus: status }) => status === 'A');
  const newRows = new Set(additions.map(keyOfChange));
  const existingRows = isFromThisDatabase ? await readExistingRowKeys(backup) : new Set<string>();
  const isOutdated = (table: string, row: Row): boolean => {
    const rowKey = createRowKey(table, row.tableID);
    const isOnDevice = existingRows.has(rowKey);
    if (sentRows.has(rowKey)) return newRows.has(rowKey) || isOnDevice;
    return isOnDevice && !uncertainRows.has(rowKey);
  };
  const newJobs = (backup.get('Removal') ?? []).filter((job) => newRows.has(createRowKey('Removal', job.tableID)));
  const outdatedJobs = newJobs.filter((job) => isOutdated('Removal', job));
  const outdatedJobNumbers = new Set(outdatedJobs.map(({ rnumber: jobNumber }) => jobNumber));
  const removeOutdatedRows = (table: string, rows: readonly Row[]): readonly Row[] => {
    if (table === 'Sync') return rows.filter((change) => !sentRows.has(keyOfChange(change)));
    if (table === 'Code') return rows;
    return rows.filter((row) => !isOutdated(table, row) && !outdatedJobNumbers.has(row.rpidnumber));
  };
  return {
    data: [...backup].flatMap(([table, rows]) => [table, removeOutdatedRows(table, rows)]) as ExportedData,
    isSameDatabase: isFromThisDatabase,
  };
}
