import { database } from '#database/database';
import type { Remcost, Taken } from '#database/rows';
import { parseMergeableChange, prepareChangeInsert } from '#database/writing/loggedChange';
import { timestampForMerge } from '#database/writing/save';
import type { Statement } from '#device/sql/sql';
import { isCheckColumn } from '#records/items/checks/checkColumns';
import { type MergeVersions, mergeChecks } from '#records/items/checks/mergeChecks';
import { groupBy } from '#values/lists';
import type { IncomingRows } from '../receiving/incoming';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import { isUnknownToWriter } from './overwrittenChanges';
import { readPendingEdits } from './pendingEdits';
import { prepareLoggedUpdate, prepareRowUpdate } from './rowUpdates';

/*
 * Each item of a job has the list of the job's checks in `rcmarktypeall`, such as "Loading,Delivery", and a result for
 * each check. A result belongs to a check by its position: `rcmarkoff2` is the result of "Delivery". So if two people
 * have changed the list without knowing of each other, their results can't simply be merged column by column. First,
 * both lists become one, and each result moves to the new position of its check.
 */

/** An item of this device. `edited` has the columns with pending changes, or "*" if all of them are pending. */
type LocalItem = Remcost & { edited: string };

/**
 * Reads the items of those jobs in which checks or their results have pending changes. Items without a list of checks
 * (`rcmarktypeall`) are left out, unless the last check was deleted here.
 *
 * The pending changes are in the change log (`Sync`): `sid` is the row ID of an item, `sfk` its job, and `sdata` the
 * changed columns. New items (`sstatus` "A") are pending as a whole.
 */
function readItemsWithChecks(
  { db }: SyncRun,
  jobs: readonly unknown[],
  settledChanges: readonly number[],
): Promise<LocalItem[]> {
  const query = `WITH pending AS MATERIALIZED (
      SELECT CAST(sid AS INTEGER) AS id, sfk, group_concat(iif(sstatus = 'A' OR sdata = '', '*', sdata)) AS edited
      FROM Sync WHERE stable = 'Remcost' AND sstatus != 'D' AND sfk IN (SELECT value FROM json_each(?))
      AND (sstatus = 'A' OR sdata = '' OR instr(sdata, 'rcmark')) AND tableID NOT IN (SELECT value FROM json_each(?))
      GROUP BY sid)
    SELECT Remcost.*, coalesce(edited, '') AS edited FROM Remcost LEFT JOIN pending ON id = tableID
    WHERE (rcmarktypeall != '' OR instr(edited, 'rcmarktypeall')) AND rpidnumber IN (SELECT sfk FROM pending)`;
  return database.qp<LocalItem>({ query, values: [JSON.stringify(jobs), JSON.stringify(settledChanges)], db });
}

/** The versions of an item that are merged. */
interface ItemVersions extends MergeVersions<Partial<Remcost>> {
  local?: LocalItem;
  /** What the office has sent of the item. Columns that it has not sent haven't changed there. */
  received?: Partial<Remcost>;
}

/**
 * Prepares the update of an item after the lists of checks of two people were merged. `merged` has the new list and the
 * results of the item in these checks. Values that the office doesn't have yet are added to the change log, so that it
 * gets them. `isOfficeListNew` says that the office has another list than before.
 */
function prepareItemUpdate(
  { local, received = {} }: ItemVersions,
  merged: Partial<Remcost>,
  isOfficeListNew: boolean,
): Statement[] {
  const editedColumns = local?.edited.split(',') ?? [];
  const isEdited = (column: string) => editedColumns.includes('*') || editedColumns.includes(column);
  // The received values are stored before this update, except in the edited columns.
  const receivedValues = Object.entries(received).filter(([column]) => !isEdited(column));
  const storedItem: Record<string, unknown> = { ...local, ...Object.fromEntries(receivedValues) };
  const changedValues = Object.entries(merged).filter(([column, value]) => (storedItem[column] ?? '') !== value);
  const changes = Object.fromEntries(changedValues) as Record<string, string>;
  if (!local) {
    // The item was just received and has no row ID yet. So it is found by the office's key (`riid`). "Y" stands for an
    // item of the inventory, because other lines may have the same key.
    return prepareLoggedUpdate('Remcost', changes, `Y${received.riid}`, { key: 'rcinvent || riid' });
  }
  // The new time says that the pending results were merged with the office's list.
  const timestamp: Record<string, string> = isOfficeListNew && local.edited ? { lastupdated: timestampForMerge() } : {};
  return [
    ...prepareRowUpdate('Remcost', timestamp, local.tableID),
    ...prepareLoggedUpdate('Remcost', changes, local.tableID, { remote: received }),
  ];
}

/**
 * Returns the office's list of a job's checks, such as "Loading,Delivery", if it differs from the local one. Returns
 * undefined if both are the same.
 *
 * An empty list means that a colleague has deleted the last check, but only if the item had checks before. Items that
 * were added later have no list until somebody finds them in a check.
 */
function findOtherList(localList: string, items: readonly ItemVersions[]): string | undefined {
  const receivedLists = items.flatMap(({ received }) => received?.rcmarktypeall ?? []);
  const otherList = receivedLists.find((list) => list && list !== localList);
  if (otherList !== undefined) return otherList;
  const isListDeleted =
    localList && items.some(({ received, base }) => received?.rcmarktypeall === '' && base?.rcmarktypeall);
  return isListDeleted && !receivedLists.some(Boolean) ? '' : undefined;
}

/**
 * Returns the three versions of each item that are needed to merge its check results: `base` from before the local
 * changes, `local` from this device, and `remote` from the office. A new item has no `base`.
 */
async function readItemVersions(
  run: SyncRun,
  localItems: readonly LocalItem[],
  receivedItems: readonly Partial<Remcost>[],
): Promise<ItemVersions[]> {
  const receivedById = new Map(receivedItems.map((item) => [Number(item.tableID), item]));
  const editsByItem = await readPendingEdits(run, 'Remcost', new Set(localItems.map(({ tableID }) => tableID)));
  return localItems.map((local) => {
    const edits = [...(editsByItem.get(local.tableID) ?? [])];
    const valuesBeforeEdits = edits
      .filter(([, { possibleServerValues }]) => possibleServerValues.length)
      .map(([column, { possibleServerValues }]) => [column, possibleServerValues[0]]);
    const isNewItem = local.edited.includes('*');
    const base = isNewItem ? undefined : { ...local, ...Object.fromEntries(valuesBeforeEdits) };
    const received = receivedById.get(local.tableID);
    return { local, base, received, remote: received || base ? { ...base, ...received } : undefined };
  });
}

const TOO_MANY_CHECKS =
  'A job can have 10 checks, and a colleague has begun some as well. These are gone, with their ticks:\n\n%1';

/**
 * Merges a job's checks if the office has another list of them. For example, Ann has added the check "Delivery" on this
 * device, and Ben has added "Unpacking" on another phone. Each is the second check of the job there, so their results
 * are in the same columns. The merged list has both checks, and the results of all items are moved to the right
 * columns.
 */
async function mergeChecksOfJob(
  run: SyncRun,
  localItems: readonly LocalItem[],
  receivedItems: readonly Partial<Remcost>[],
  { notices }: IncomingRows,
): Promise<Statement[]> {
  const { rcmarktypeall: localList, rpidnumber: job } = localItems.find(({ edited }) => edited)!;
  const storedItems = await readItemVersions(run, localItems, receivedItems);
  const remoteList = findOtherList(localList, storedItems);
  if (remoteList === undefined) return [];

  // The list from before the local changes. Some items may already have the office's new list, because a large job is
  // sent in several requests. Items that were added after the checks have no list.
  const baseLists = storedItems.flatMap(({ base }) => base?.rcmarktypeall || []);
  const baseList =
    baseLists.find((list) => list === remoteList) ?? baseLists.find((list) => list !== localList) ?? baseLists[0] ?? '';
  const newItems = receivedItems.filter((item) => !item.tableID && remoteList && item.rcmarktypeall === remoteList);
  const items: ItemVersions[] = [...storedItems, ...newItems.map((item) => ({ received: item, remote: item }))];
  const { lines: mergedItems, droppedCheckNames } = mergeChecks(
    { base: baseList, local: localList, remote: remoteList },
    items,
  );

  const droppedChecks = droppedCheckNames.map((check) => `${job}, ${check}`).join('\n');
  if (droppedChecks) notices.push({ title: 'Too Many Checks', text: TOO_MANY_CHECKS, params: droppedChecks });
  // The updated items are new changes, which are sent with the next request.
  run.syncResult.needsAnotherRequest = true;
  return items.flatMap((item, index) =>
    // If the office's list is empty, this is only known of the items that it has sent.
    item.received || remoteList ? prepareItemUpdate(item, mergedItems[index]!, remoteList !== baseList) : [],
  );
}

/**
 * Merges the checks, such as "Loading" and "Delivery", of all jobs for which items have come. This is only needed for
 * jobs in which checks or their results have pending changes on this device.
 */
export async function prepareMergedCheckLists(run: SyncRun, incoming: IncomingRows): Promise<Statement[]> {
  const { rowsToStore, settledChangeIds } = incoming;
  const receivedItems = (rowsToStore.Remcost ?? []).filter(({ rcmarktypeall }) => typeof rcmarktypeall === 'string');
  if (!receivedItems.length) return [];
  const jobs = [...new Set(receivedItems.map(({ rpidnumber }) => rpidnumber))];
  const localItems = await readItemsWithChecks(run, jobs, settledChangeIds);
  const statements: Statement[] = [];
  for (const [job, itemsOfJob] of groupBy(localItems, ({ rpidnumber }) => rpidnumber)) {
    if (!itemsOfJob.some(({ edited }) => edited)) continue;
    const receivedOfJob = receivedItems.filter(({ rpidnumber }) => rpidnumber === job) as Partial<Remcost>[];
    statements.push(...(await mergeChecksOfJob(run, itemsOfJob, receivedOfJob, incoming)));
  }
  return statements;
}

/**
 * Sends check results again if a colleague has overwritten the job's list of checks. For example, Ann has added the
 * check "Delivery" and sent it, and Ben has sent the new check "Unpacking" at the same moment. Now the office
 * believes that Ann's results belong to "Unpacking".
 *
 * Therefore Ann's results become pending again. When the received items are stored, both lists of checks are merged.
 */
export async function sendCheckResultsAgain(run: SyncRun, receivedItems: readonly ReceivedRow[] = []): Promise<void> {
  const query = `SELECT Taken.*, riid FROM Taken JOIN Remcost ON Remcost.tableID = CAST(sid AS INTEGER)
    WHERE stable = 'Remcost' AND instr(sdata, 'rcmark') ORDER BY Taken.tableID`;
  const entries = await database.qp<Taken & { riid: string }>({ query, db: run.db });
  const acknowledgedChanges = entries.map((entry) => ({ ...parseMergeableChange(entry), itemKey: entry.riid }));
  const listChanges = acknowledgedChanges.filter(({ columns }) => columns.includes('rcmarktypeall'));
  const listChangeByItem = new Map(listChanges.map((change) => [change.itemKey, change]));

  // A large job is sent in several requests. Items that weren't sent yet still have the old list, so they don't count.
  const jobsWithOverwrittenList = new Set(
    receivedItems.flatMap((item) => {
      const listChange = listChangeByItem.get(String(item.riid));
      const sentList = listChange?.possibleServerValues.rcmarktypeall?.at(-1);
      const hasOtherList = item.rcmarktypeall && item.rcmarktypeall !== sentList;
      return listChange && hasOtherList && isUnknownToWriter(listChange, item) ? listChange.job : [];
    }),
  );

  const statements = acknowledgedChanges
    .filter(({ job }) => jobsWithOverwrittenList.has(job))
    .flatMap((change) => {
      const checkColumns = change.columns.filter(isCheckColumn);
      const otherColumns = change.columns.filter((column) => !isCheckColumn(column));
      return [
        prepareChangeInsert({ ...change, columns: [...checkColumns, 'lastupdated'] }),
        { sql: 'UPDATE Taken SET sdata = ? WHERE tableID = ?', values: [otherColumns.join(), change.changeId] },
      ];
    });
  if (statements.length) await database.delm({ statements, db: run.db });
}
