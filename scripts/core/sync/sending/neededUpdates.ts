import { database } from '#database/database';
import { canRestoreDeletedRows } from '#database/map/enteredColumns';
import { syncTables } from '#database/map/syncTables';
import type { Diary } from '#database/rows';
import { type Change, changedRowKeyOf } from '#database/writing/loggedChange';
import { removal } from '#records/jobs/removal';
import { affectsCalculatedValues } from '../merging/calculatedValues';
import { mergeRuleOf } from '../merging/mergeRules';
import { readAcknowledgedChanges } from '../merging/overwrittenChanges';
import { isBlankOrTemporary } from '../receiving/keys';
import { readUnacknowledgedJobs } from '../receiving/newJobs';
import { ignoreFutureToken, readMessagesToken } from '../receiving/syncTokens';
import type { SyncRun } from '../run/run';
import type { RequestEntry } from '../wire/request';
import { findUnacknowledgedRows, hasClientId } from './newRows';
import { combineChangesByRecord, type RecordChange } from './records';

/*
 * The office stores what it is sent. So before changes are sent, this device requests the updates of their jobs if it
 * could otherwise overwrite what a colleague has changed in the same rows.
 */

/**
 * Whether the office gets all columns of a changed row, also those that the user hasn't changed. For the tables of a
 * job, `partial` says that it only wants the changed columns.
 */
const isSentCompletely = (table: string): boolean =>
  table === 'Chat' || (!!syncTables[table]?.fk && !syncTables[table].partial);

/**
 * Whether the updates of a record are needed before its change is sent, because the change could overwrite or delete
 * the work of a colleague:
 * - Two people may have begun the check of the same item at a diary entry (table `Claimentity`).
 * - A changed diary entry is always sent with its job, but the office may have moved it to another one.
 * - Some changes overwrite the whole row, a calculated value, or a text to which several people add.
 * - A colleague may have worked in a row that was deleted here.
 */
function needsUpdatesFirst({ table, status, columns }: RecordChange): boolean {
  if (table === 'Claimentity') return true;
  if (status === 'deleted') return canRestoreDeletedRows(table);
  if (status === 'added') return false;
  return (
    table === 'Diary' ||
    isSentCompletely(table) ||
    affectsCalculatedValues(table, columns) ||
    columns.some((column) => mergeRuleOf(column))
  );
}

/**
 * Creates the request entries for the updates of these jobs. New jobs are left out, because the office doesn't know
 * them.
 */
export async function createJobRequestEntries({ db }: SyncRun, numbers: readonly string[]): Promise<RequestEntry[]> {
  const newJobs = await readUnacknowledgedJobs(db);
  const jobs = await database.q({
    table: 'Removal',
    fields: ['rnumber', 'rsynctoken'],
    conditions: [{ name: 'rnumber', op: 'in', val: numbers.filter((number) => !newJobs.has(number)) }],
    db,
  });
  return jobs.map(({ rnumber, rsynctoken }) => ({ Rpid: rnumber, LastSync: ignoreFutureToken(rsynctoken) }));
}

/**
 * Creates the request entries for changed works of art. They are stored as codes, which are sent with all columns, and
 * the warehouse may have changed them meanwhile.
 */
async function createObjectEntries({ db }: SyncRun, changes: readonly RecordChange[]): Promise<RequestEntry[]> {
  const changedCodes = changes.filter(({ table, status }) => table === 'Code' && status === 'changed');
  if (!changedCodes.length) return [];
  const conditions = [
    { name: 'ctype', op: 'eq', val: 'Object' },
    { name: 'tableID', op: 'in', val: changedCodes.map(({ rowId }) => rowId) },
  ] as const;
  const objects = await database.q({ table: 'Code', fields: ['ccode'], conditions, db });
  return objects.map(({ ccode }) => ({ Type: 'GetCode', CodeType: 'Object', Code: ccode, LastSync: '1' }));
}

type DiaryEntry = Pick<Diary, 'tableID' | 'ddid' | 'ddsynctoken' | 'rpidnumber'>;

/**
 * Reads the diary entries to which these changes belong: changed entries, and those with changed hours of people or
 * vehicles. New entries are left out, because the office has no updates for them.
 */
function readDiaryEntries({ db }: SyncRun, changes: readonly RecordChange[]): Promise<DiaryEntry[]> {
  const entryIds = changes
    .filter(({ table, status }) => table === 'Diary' && status !== 'added')
    .map(({ rowId }) => Number(rowId));
  const lineIds = changes.filter(({ table }) => table === 'Remcost').map(({ rowId }) => Number(rowId));
  return database.qp<DiaryEntry>({
    query: `SELECT tableID, ddid, ddsynctoken, rpidnumber FROM Diary WHERE tableID IN (SELECT value FROM json_each(?))
      OR ddid IN (SELECT ddid FROM Remcost WHERE rctype IN ('Labour', 'Vehicle')
        AND tableID IN (SELECT value FROM json_each(?)))`,
    values: [JSON.stringify(entryIds), JSON.stringify(lineIds)],
    db,
  });
}

interface NeededUpdates {
  /** The request entries for the updates. Is empty if none are needed. */
  requestEntries: RequestEntry[];
  /** The records that are sent after the updates, and their diary entries, as "Remcost/12" (table and row ID). */
  recordsToSend: ReadonlySet<string>;
}

/**
 * Finds out which updates have to be requested before these changes are sent. They are then merged with the changes, so
 * that the changes don't overwrite what colleagues have entered meanwhile.
 *
 * The office may have moved diary entries, hours and items to another job. So the entries are also requested by their
 * own keys, and the updates of all jobs of the next days are requested as well.
 */
export async function findNeededUpdates(run: SyncRun, changes: readonly Change[]): Promise<NeededUpdates> {
  const recordChanges = combineChangesByRecord(changes);
  // If a record was sent a short while ago, a colleague may have overwritten that change. This has to be noticed before
  // the next change is sent, because afterwards the office has the row of this device again.
  const acknowledgedRecords = new Set((await readAcknowledgedChanges(run)).map(changedRowKeyOf));
  const changesToCheck = recordChanges.filter(
    (change) => needsUpdatesFirst(change) || acknowledgedRecords.has(changedRowKeyOf(change)),
  );
  // The office may have got these new rows, although the reply was lost. Their client IDs are looked for in the
  // updates.
  const unacknowledgedRows = findUnacknowledgedRows(changes).filter(hasClientId);
  const recordsToSend = new Set([...changesToCheck, ...unacknowledgedRows].map(changedRowKeyOf));

  const diaryEntries = await readDiaryEntries(run, recordChanges);
  const entriesWithKey = diaryEntries.filter(({ ddid }) => !isBlankOrTemporary(ddid));
  const needsOtherJobs = !run.isSendOnly && (changesToCheck.length || entriesWithKey.length);
  const otherJobs = needsOtherJobs ? await removal.getSyncJobs(run.db) : [];
  const jobNumbers = [
    ...changes.flatMap((change) => (recordsToSend.has(changedRowKeyOf(change)) && change.job) || []),
    // An entry without a key gets it with the updates of its job, if the office has only replied "TRUE" to the entry.
    ...diaryEntries.flatMap(({ rpidnumber }) => rpidnumber || []),
    ...otherJobs.map(({ rnumber }) => rnumber),
  ];
  const requested = [
    ...(jobNumbers.length ? await createJobRequestEntries(run, [...new Set(jobNumbers)]) : []),
    ...(await createObjectEntries(run, recordChanges)),
  ];
  for (const { tableID, ddid, ddsynctoken } of entriesWithKey) {
    recordsToSend.add(`Diary/${tableID}`);
    requested.push({ Type: 'Diary', Ddid: ddid, LastSync: ignoreFutureToken(ddsynctoken) });
  }
  if ([...recordsToSend].some((record) => record.startsWith('Chat/')))
    requested.push({ Type: 'ChatSync', LastSync: await readMessagesToken(run) });
  return { requestEntries: requested, recordsToSend };
}
