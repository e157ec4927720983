import { isUnsent } from '#core/mail/outbox';
import { isSameValue } from '#core/sync/receiving/keys';
import { message } from '#core/view/dialogs/message';
import { database, type ExportedData, type TableName } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import { groupByTable } from '#database/transfer/transfer';
import { isValidKey } from '#values/varcheck';

/*
 * A backup holds what was unsent when it was made. Most of it has been sent since: brought back as it is, it would be
 * sent once more, and the office would have the same hours or the same job twice.
 */

type Row = Record<string, unknown>;
type Tables = ReadonlyMap<string, readonly Row[]>;

async function read(table: string, column: string, val: unknown[]): Promise<Row[]> {
  const conditions = [{ name: column as never, op: 'in', val: val as string[] }] as const;
  return val.length ? ((await database.q({ table: table as TableName, conditions })) as object[] as Row[]) : [];
}

const nameOf = (table: unknown, id: unknown): string => `${table}/${id}`;

const isKeyed = (table: string, row: Row): boolean =>
  syncTables[table]!.pk.split(',').some((column) => column !== 'rcinvent' && isValidKey(row[column]));

/** What was logged at one moment under one id was logged in this very database, which has not been emptied since. */
async function isOfThisDevice(logged: readonly Row[]): Promise<boolean> {
  const last = logged.slice(-50);
  const here = await read(
    'Event',
    'tableID',
    last.map(({ tableID }) => tableID),
  );
  const momentOf = ({ tableID, edateutc, etimeutc, ebrief }: Row) => [tableID, edateutc, etimeutc, ebrief].join('/');
  const moments = new Set(here.map(momentOf));
  return last.some((row) => row.etimeutc && moments.has(momentOf(row)));
}

/** What the app works out by itself, also after the backup. */
const workedOut = ['ddnotified', 'rixpackages', 'rmeters', 'rkgs', 'rlbs'];

/** Whether a row says what it said in the backup; keys, the job's number and the marks of the sync have come since. */
function saysTheSame(table: string, row: Row, stored: Row): boolean {
  const { clientIdColumn, ignore } = syncTables[table]!;
  if (clientIdColumn && row[clientIdColumn]) return row[clientIdColumn] === stored[clientIdColumn];
  const others = new Set([...ignore, 'groupId', 'lastupdated', 'rnum', 'fifilename', 'fimref', ...workedOut]);
  return Object.entries(row).every(([column, value]) => others.has(column) || isSameValue(stored[column], value));
}

/** Of the unsent rows, those of which the device knows that the office has them. */
async function findSent(tables: Tables, log: readonly Row[], isOwn: boolean): Promise<Set<string>> {
  const sent = new Set<string>();
  for (const table of new Set(log.map(({ stable }) => String(stable)).filter((name) => name !== 'Code'))) {
    const entries = log.filter(({ stable }) => stable === table);
    const added = new Set(entries.filter(({ sstatus }) => sstatus === 'A').map(({ sid }) => String(sid)));
    const ids = new Set(entries.map(({ sid }) => String(sid)));
    const rows = (tables.get(table) ?? []).filter(({ tableID }) => ids.has(String(tableID)));
    const stored = new Map((isOwn ? await read(table, 'tableID', [...ids]) : []).map((row) => [row.tableID, row]));
    const { clientIdColumn = '' } = syncTables[table]!;
    const marks = clientIdColumn
      ? rows.flatMap((row) => (added.has(String(row.tableID)) && row[clientIdColumn]) || [])
      : [];
    const known = new Set(
      (await read(table, clientIdColumn, marks)).map((row) => isKeyed(table, row) && row[clientIdColumn]),
    );
    for (const row of rows) {
      const isNew = added.has(String(row.tableID));
      const here = stored.get(row.tableID);
      const isHere = here && (!isNew || saysTheSame(table, row, here));
      if (isHere || (isNew && clientIdColumn && row[clientIdColumn] && known.has(row[clientIdColumn])))
        sent.add(nameOf(table, row.tableID));
    }
    // Nothing waits on this device: it has told the office of what was deleted.
    if (isOwn) for (const { sid, sstatus } of entries) if (sstatus === 'D') sent.add(nameOf(table, sid));
  }
  return sent;
}

async function idsHere(tables: Tables): Promise<Set<string>> {
  const here = new Set<string>();
  for (const table of tables.keys()) {
    const rows = await database.q({ table: table as TableName, fields: ['tableID'] });
    for (const { tableID } of rows) here.add(nameOf(table, tableID));
  }
  return here;
}

/** Messages wait in their outbox, not in the change log. */
const waitingMessages = (tables: Tables): Row[] =>
  (tables.get('Chat') ?? [])
    .filter((row) => isUnsent({ chfolder: String(row.chfolder), mid: String(row.mid ?? '') }))
    .map(({ tableID }) => ({ stable: 'Chat', sid: tableID, sstatus: 'A' }));

const QUESTION =
  'Changes in this backup that were not sent when it was made: %1. Have they been sent since, from this device or another one?';

interface Unsent {
  data: ExportedData;
  /** Whether the backup was made of this very database. */
  isSameDatabase: boolean;
}

/** Without what the office has already. The user is asked where the device can't know it; nothing when he goes back. */
export async function removeSentChanges(data: ExportedData): Promise<Unsent | undefined> {
  const tables: Tables = groupByTable(data);
  const changes = (tables.get('Sync') ?? []).filter(({ stable }) => stable !== 'Event');
  const log = [...changes, ...waitingMessages(tables)];
  const isOwn = await isOfThisDevice(tables.get('Event') ?? []);
  const sent = await findSent(tables, log, isOwn);
  const open = new Set(log.map(({ stable, sid }) => nameOf(stable, sid)).filter((name) => !sent.has(name)));
  if (open.size) {
    // Counted as at the logout: a row may have been changed several times.
    const { length: params } = log.filter(({ stable, sid }) => open.has(nameOf(stable, sid)));
    const options = { buttons: 'Yes,No,Cancel', params, title: 'Import Backup' };
    const answer = await message.confirm(QUESTION, options);
    if (answer !== 1 && answer !== 2) return undefined;
    if (answer === 1) for (const name of open) sent.add(name);
  }
  const added = new Set(log.filter(({ sstatus }) => sstatus === 'A').map(({ stable, sid }) => nameOf(stable, sid)));
  const here = isOwn ? await idsHere(tables) : new Set<string>();
  /** What stands here is newer, and the office brings what it has. */
  const isOld = (table: string, row: Row): boolean => {
    const name = nameOf(table, row.tableID);
    return sent.has(name) ? added.has(name) || here.has(name) : here.has(name) && !open.has(name);
  };
  const jobs = (tables.get('Removal') ?? []).filter((row) => added.has(nameOf('Removal', row.tableID)));
  const oldJobs = new Set(jobs.filter((row) => isOld('Removal', row)).map(({ rnumber }) => rnumber));
  const rest = (table: string, rows: readonly Row[]): readonly Row[] => {
    if (table === 'Sync') return rows.filter(({ stable, sid }) => !sent.has(nameOf(stable, sid)));
    return table === 'Code' ? rows : rows.filter((row) => !isOld(table, row) && !oldJobs.has(row.rpidnumber));
  };
  return {
    data: [...tables].flatMap(([table, rows]) => [table, rest(table, rows)]) as ExportedData,
    isSameDatabase: isOwn,
  };
}
