import { database } from '#database/database';
import { canRestoreDeletedRows } from '#database/map/enteredColumns';
import { syncTables } from '#database/map/syncTables';
import type { Diary } from '#database/rows';
import { type Change, changedRowOf } from '#database/writing/loggedChange';
import { removal } from '#records/jobs/removal';
import { affectsCalculatedValues } from '../merging/calculatedValues';
import { mergeRuleOf } from '../merging/mergeRules';
import { readAcknowledged } from '../merging/overwrittenChanges';
import { isBlankKey } from '../receiving/keys';
import { readUnacknowledgedJobs } from '../receiving/newJobs';
import { ignoreFutureToken, readMessagesToken } from '../receiving/syncTokens';
import type { SyncRun } from '../run/run';
import type { RequestEntry } from '../wire/request';
import { findUnacknowledgedRows, hasClientId } from './newRows';
import { foldChanges, type RecordChange } from './records';

/** An update that goes whole brings along what this device remembers of the columns that its user did not touch. */
const goesWhole = (table: string): boolean =>
  table === 'Chat' || (!!syncTables[table]?.fk && !syncTables[table].partial);

/**
 * A colleague may have worked in what is to be deleted, or have begun the same check of a piece at a visit. An entry of the
 * diary names its job whatever is sent of it, and the office may have moved it to another one.
 */
const asksFirst = ({ table, status, columns = [] }: RecordChange): boolean => {
  if (table === 'Claimentity') return true;
  return status === 'changed'
    ? table === 'Diary' ||
        goesWhole(table) ||
        affectsCalculatedValues(table, columns) ||
        columns.some((column) => mergeRuleOf(column))
    : status === 'deleted' && canRestoreDeletedRows(table);
};

/** What is new about these jobs. Of one that the office has not heard of yet, nothing is. */
export async function createJobEntries({ db }: SyncRun, numbers: readonly string[]): Promise<RequestEntry[]> {
  const newJobs = await readUnacknowledgedJobs(db);
  const jobs = await database.q({
    table: 'Removal',
    fields: ['rnumber', 'rsynctoken'],
    conditions: [{ name: 'rnumber', op: 'in', val: numbers.filter((number) => !newJobs.has(number)) }],
    db,
  });
  return jobs.map(({ rnumber, rsynctoken }) => ({ Rpid: rnumber, LastSync: ignoreFutureToken(rsynctoken) }));
}

/** A code goes whole: meanwhile the warehouse may have noted something else about its object. */
async function objectsOf({ db }: SyncRun, changes: readonly RecordChange[]): Promise<RequestEntry[]> {
  const val = changes.flatMap(({ table, status, rowId }) => (table === 'Code' && status === 'changed' ? rowId : []));
  const conditions = [
    { name: 'ctype', op: 'eq', val: 'Object' },
    { name: 'tableID', op: 'in', val },
  ] as const;
  const rows = val.length ? await database.q({ table: 'Code', fields: ['ccode'], conditions, db }) : [];
  return rows.map(({ ccode }) => ({ Type: 'GetCode', CodeType: 'Object', Code: ccode, LastSync: '1' }));
}

type Entry = Pick<Diary, 'tableID' | 'ddid' | 'ddsynctoken' | 'rpidnumber'>;

interface AskedFirst {
  requested: RequestEntry[];
  /** The records that are about to go, and the entries that they hang on, as "table/row id". */
  recordsToSend: ReadonlySet<string>;
}

/**
 * The entries of the diary among these records, and those on which people and vehicles among them are booked. Of a new one
 * there is nothing to ask.
 */
const entriesOf = ({ db }: SyncRun, changes: readonly RecordChange[]): Promise<Entry[]> => {
  const isNew = ({ table, status }: RecordChange) => table === 'Diary' && status === 'added';
  const idsOf = (name: string) =>
    JSON.stringify(changes.flatMap((change) => (change.table === name && !isNew(change) ? Number(change.rowId) : [])));
  return database.qp<Entry>({
    query: `SELECT tableID, ddid, ddsynctoken, rpidnumber FROM Diary WHERE tableID IN (SELECT value FROM json_each(?))
      OR ddid IN (SELECT ddid FROM Remcost WHERE rctype IN ('Labour', 'Vehicle')
        AND tableID IN (SELECT value FROM json_each(?)))`,
    values: [idsOf('Diary'), idsOf('Remcost')],
    db,
  });
};

/**
 * What to ask before these changes go: the updates of their jobs. Laid under the user's own edits, they keep what colleagues
 * have written into the same rows meanwhile; an office stores what it is sent.
 * The office moves entries, hours and goods to other jobs: an entry is asked for by its own key, all else is looked for
 * among the day's other jobs.
 */
export async function findNeededUpdates(run: SyncRun, rows: readonly Change[]): Promise<AskedFirst> {
  const changes = foldChanges(rows);
  // The answer to a change would bring what a colleague has written over the one before it, and hide that.
  const taken = new Set((await readAcknowledged(run)).map(changedRowOf));
  const going = changes.filter((change) => asksFirst(change) || taken.has(changedRowOf(change)));
  // The office may have a new row whose answer was lost. Many a one would keep it twice, but here its mark tells.
  const lost = findUnacknowledgedRows(rows).filter(hasClientId).map(changedRowOf);
  const edited = new Set([...going.map(changedRowOf), ...lost]);
  const named = await entriesOf(run, changes);
  const entries = named.filter(({ ddid }) => !isBlankKey(ddid));
  const isNear = !run.isSendOnly && (going.length || entries.length);
  const nearby = isNear ? await removal.getSyncJobs(run.db) : [];
  const numbers = [
    ...rows.flatMap((row) => (edited.has(changedRowOf(row)) && row.job) || []),
    // The office may have said no more than "TRUE" of an entry: then its key comes with the news of its job.
    ...named.flatMap(({ rpidnumber }) => rpidnumber || []),
    ...nearby.map(({ rnumber }) => rnumber),
  ];
  const asked = [
    ...(numbers.length ? await createJobEntries(run, [...new Set(numbers)]) : []),
    ...(await objectsOf(run, changes)),
  ];
  for (const { tableID, ddid, ddsynctoken } of entries) {
    edited.add(`Diary/${tableID}`);
    asked.push({ Type: 'Diary', Ddid: ddid, LastSync: ignoreFutureToken(ddsynctoken) });
  }
  if ([...edited].some((name) => name.startsWith('Chat/')))
    asked.push({ Type: 'ChatSync', LastSync: await readMessagesToken(run) });
  return { requested: asked, recordsToSend: edited };
}
