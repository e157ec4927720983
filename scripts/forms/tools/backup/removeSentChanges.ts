import { isUnsentMessage } from '#core/mail/outbox';
import { isSameValue } from '#core/sync/receiving/keys';
import { message } from '#core/view/dialogs/message';
import { database, type ExportedData, type TableName } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import { groupByTable } from '#database/transfer/transfer';
import { isValidKey } from '#values/varcheck';

/*
 * A backup contains the changes that were not sent when it was made. Most of them have been sent since. If they were
 * imported, they would be sent again, and the office would have the same hours or the same job twice.
 */

type Row = Record<string, unknown>;
type RowsByTable = ReadonlyMap<string, readonly Row[]>;

async function readRows(table: string, column: string, values: unknown[]): Promise<Row[]> {
  const conditions = [{ name: column as never, op: 'in', val: values as string[] }] as const;
  return values.length ? ((await database.q({ table: table as TableName, conditions })) as object[] as Row[]) : [];
}

/** Returns a text that identifies a row of the backup, such as "Remcost/12". */
const createRowKey = (table: unknown, id: unknown): string => `${table}/${id}`;

const hasOfficeKey = (table: string, row: Row): boolean =>
  syncTables[table]!.pk.split(',').some((column) => column !== 'rcinvent' && isValidKey(row[column]));

/**
 * Whether the backup was made from the database that is open now, which has not been emptied since. This is so if one
 * of the last events in the backup is here too, with the same ID and time.
 */
async function isSameDatabase(eventsInBackup: readonly Row[]): Promise<boolean> {
  const lastEvents = eventsInBackup.slice(-50);
  const eventsHere = await readRows(
    'Event',
    'tableID',
    lastEvents.map(({ tableID }) => tableID),
  );
  const identify = ({ tableID, edateutc, etimeutc, ebrief }: Row) => [tableID, edateutc, etimeutc, ebrief].join('/');
  const identitiesHere = new Set(eventsHere.map(identify));
  return lastEvents.some((row) => row.etimeutc && identitiesHere.has(identify(row)));
}

/** Columns that the app calculates. They may have changed since the backup although nobody has edited the row. */
const calculatedColumns = ['ddnotified', 'rixpackages', 'rmeters', 'rkgs', 'rlbs'];

/**
 * Whether a row that was new in the backup is the stored row with the same ID. They have the same client ID. In tables
 * without client IDs, all columns have to be the same, except for those that the office or the app sets.
 */
function isSameRecord(table: string, row: Row, stored: Row): boolean {
  const { clientIdColumn, ignore } = syncTables[table]!;
  if (clientIdColumn && row[clientIdColumn]) return row[clientIdColumn] === stored[clientIdColumn];
  const ignoredColumns = new Set([
    ...ignore,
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
 * Returns the keys of the rows whose changes the office certainly has. `changeLog` are the changes that were not sent
 * when the backup was made. Each names its table (`stable`) and row (`sid`), and whether the row was added ("A") or
 * deleted ("D"). This device has no unsent changes now, so a change that it has made was sent since.
 */
async function findSentRows(
  backup: RowsByTable,
  changeLog: readonly Row[],
  isFromThisDatabase: boolean,
): Promise<Set<string>> {
  const sentRows = new Set<string>();
  for (const table of new Set(changeLog.map(({ stable }) => String(stable)).filter((name) => name !== 'Code'))) {
    const changes = changeLog.filter(({ stable }) => stable === table);
    const newIds = new Set(changes.filter(({ sstatus }) => sstatus === 'A').map(({ sid }) => String(sid)));
    const changedIds = new Set(changes.map(({ sid }) => String(sid)));
    const changedRows = (backup.get(table) ?? []).filter(({ tableID }) => changedIds.has(String(tableID)));
    const storedRows = isFromThisDatabase ? await readRows(table, 'tableID', [...changedIds]) : [];
    const storedRowsById = new Map(storedRows.map((row) => [row.tableID, row]));
    // On another device, a new row can only be recognised by its client ID.
    const { clientIdColumn = '' } = syncTables[table]!;
    const clientIds = clientIdColumn
      ? changedRows.flatMap((row) => (newIds.has(String(row.tableID)) && row[clientIdColumn]) || [])
      : [];
    const rowsWithClientIds = await readRows(table, clientIdColumn, clientIds);
    const clientIdsAtOffice = new Set(rowsWithClientIds.map((row) => hasOfficeKey(table, row) && row[clientIdColumn]));
    for (const row of changedRows) {
      const isNew = newIds.has(String(row.tableID));
      const stored = storedRowsById.get(row.tableID);
      const isStoredHere = stored && (!isNew || isSameRecord(table, row, stored));
      const clientId = clientIdColumn && row[clientIdColumn];
      if (isStoredHere || (isNew && clientId && clientIdsAtOffice.has(clientId)))
        sentRows.add(createRowKey(table, row.tableID));
    }
    // Deletions have been sent too.
    if (isFromThisDatabase)
      for (const { sid, sstatus } of changes) if (sstatus === 'D') sentRows.add(createRowKey(table, sid));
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

/**
 * Returns the unsent messages in the form of the change log. They are not in the log, because they wait in the outbox.
 */
const createOutboxChanges = (backup: RowsByTable): Row[] =>
  (backup.get('Chat') ?? [])
    .filter((row) => isUnsentMessage({ chfolder: String(row.chfolder), mid: String(row.mid ?? '') }))
    .map(({ tableID }) => ({ stable: 'Chat', sid: tableID, sstatus: 'A' }));

const QUESTION =
  'Changes in this backup that were not sent when it was made: %1. Have they been sent since, from this device or another one?';

interface RemainingData {
  data: ExportedData;
  /** Whether the backup was made from the database that is open now. */
  isSameDatabase: boolean;
}

/**
 * Removes from a backup everything that the office already has. If the device can't find out whether a change was sent,
 * asks the user. Returns undefined if they cancel.
 */
export async function removeSentChanges(data: ExportedData): Promise<RemainingData | undefined> {
  const backup: RowsByTable = groupByTable(data);
  const loggedChanges = (backup.get('Sync') ?? []).filter(({ stable }) => stable !== 'Event');
  const changeLog = [...loggedChanges, ...createOutboxChanges(backup)];
  const isFromThisDatabase = await isSameDatabase(backup.get('Event') ?? []);
  const sentRows = await findSentRows(backup, changeLog, isFromThisDatabase);
  const changedRows = changeLog.map(({ stable, sid }) => createRowKey(stable, sid));
  const uncertainRows = new Set(changedRows.filter((rowKey) => !sentRows.has(rowKey)));
  if (uncertainRows.size) {
    // Count the changes, not the rows, because the user has seen the same number when signing out.
    const { length: params } = changedRows.filter((rowKey) => uncertainRows.has(rowKey));
    const options = { buttons: 'Yes,No,Cancel', params, title: 'Import Backup' };
    const pressedButton = await message.confirm(QUESTION, options);
    const wereSent = pressedButton === 1;
    if (!wereSent && pressedButton !== 2) return undefined;
    if (wereSent) for (const rowKey of uncertainRows) sentRows.add(rowKey);
  }
  const newRows = new Set(
    changeLog.filter(({ sstatus }) => sstatus === 'A').map(({ stable, sid }) => createRowKey(stable, sid)),
  );
  const existingRows = isFromThisDatabase ? await readExistingRowKeys(backup) : new Set<string>();
  /** Whether a row isn't imported, because this device has a newer version of it, or gets it from the office. */
  const isOutdated = (table: string, row: Row): boolean => {
    const rowKey = createRowKey(table, row.tableID);
    if (sentRows.has(rowKey)) return newRows.has(rowKey) || existingRows.has(rowKey);
    return existingRows.has(rowKey) && !uncertainRows.has(rowKey);
  };
  const newJobs = (backup.get('Removal') ?? []).filter((row) => newRows.has(createRowKey('Removal', row.tableID)));
  const outdatedJobs = new Set(newJobs.filter((row) => isOutdated('Removal', row)).map(({ rnumber }) => rnumber));
  const removeOutdatedRows = (table: string, rows: readonly Row[]): readonly Row[] => {
    if (table === 'Sync') return rows.filter(({ stable, sid }) => !sentRows.has(createRowKey(stable, sid)));
    if (table === 'Code') return rows;
    return rows.filter((row) => !isOutdated(table, row) && !outdatedJobs.has(row.rpidnumber));
  };
  return {
    data: [...backup].flatMap(([table, rows]) => [table, removeOutdatedRows(table, rows)]) as ExportedData,
    isSameDatabase: isFromThisDatabase,
  };
}
