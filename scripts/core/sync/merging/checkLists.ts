import { database } from '#database/database';
import type { AcknowledgedEntry, JobLine } from '#database/rows';
import {
  baseValueOf,
  lastSentValueOf,
  type MergeableChange,
  parseMergeableChange,
  prepareChangeInsert,
} from '#database/writing/loggedChange';
import { timestampForMerge } from '#database/writing/save';
import type { Statement } from '#device/sql/sql';
import { isCheckColumn } from '#records/items/checks/checkColumns';
import { type MergeVersions, mergeChecks } from '#records/items/checks/mergeChecks';
import { groupBy } from '#values/lists';
import type { IncomingRows } from '../receiving/incoming';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import { isUnknownToColleague } from './overwrittenChanges';
import { readPendingEdits } from './pendingEdits';
import { prepareLoggedUpdate, prepareUnloggedUpdate } from './rowUpdates';

/*
 * The crew checks the inventory of a job several times, for example at "Loading" and at "Delivery". Each item has the
 * names of all these checks in `rcmarktypeall`, as "Loading,Delivery". The results are in numbered columns:
 * `rcmarkoff2` is the result of the second check.
 *
 * If two people add different checks at the same time, the same column has the results of different checks. So these
 * columns can't be merged one by one. First, the two lists of names are merged, and then each result is moved to the
 * new number of its check.
 */

/**
 * An inventory item as it is stored on this device. `editedColumns` are the columns with pending changes, separated by
 * commas, or "*" if all columns are pending.
 */
type LocalItem = JobLine & { editedColumns: string };

/**
 * Reads the items of those jobs in which inventory checks or their results have pending changes. Items without any
 * checks are left out, unless the user has just deleted the last check. `obsoleteChangeIds` are changes that are still
 * in the change log, but no longer pending, for example because the server has acknowledged them with this reply.
 */
function readItemsWithChecks(
  { db }: SyncRun,
  jobNumbers: readonly unknown[],
  obsoleteChangeIds: readonly number[],
): Promise<LocalItem[]> {
  // In the change log (`Sync`), `sid` is the ID of the changed item, `sfk` its job, and `sdata` the changed columns.
  // The status "A" is a new item, and "D" a deleted one. If an item is sent as a whole, "*" stands for all columns. The
  // names of all columns for checks begin with "rcmark".
  const query = `WITH pending AS MATERIALIZED (
      SELECT CAST(sid AS INTEGER) AS itemId, sfk AS jobNumber,
        group_concat(iif(sstatus = 'A' OR sdata = '', '*', sdata)) AS editedColumns
      FROM Sync WHERE stable = 'Remcost' AND sstatus != 'D' AND sfk IN (SELECT value FROM json_each(?))
      AND (sstatus = 'A' OR sdata = '' OR instr(sdata, 'rcmark')) AND tableID NOT IN (SELECT value FROM json_each(?))
      GROUP BY sid)
    SELECT Remcost.*, coalesce(editedColumns, '') AS editedColumns FROM Remcost LEFT JOIN pending ON itemId = tableID
    WHERE (rcmarktypeall != '' OR instr(pending.editedColumns, 'rcmarktypeall'))
    AND rpidnumber IN (SELECT jobNumber FROM pending)`;
  const values = [JSON.stringify(jobNumbers), JSON.stringify(obsoleteChangeIds)];
  return database.qp<LocalItem>({ query, values, db });
}

/**
 * The three versions of an item in a merge: `base` from before the user's pending changes, `local` from this device,
 * and `remote` from the server.
 */
interface ItemVersions extends MergeVersions<Partial<JobLine>> {
  local?: LocalItem;
  /** Only the columns that the server has sent. The others haven't changed there, but are also in `remote`. */
  receivedValues?: Partial<JobLine>;
}

/**
 * Returns those merged values of an item that differ from the stored item. Merged values are stored after the received
 * rows. At that time, the item already has the received values, except in columns that the user has edited.
 */
function findValuesToStore(
  { local, receivedValues = {} }: ItemVersions,
  mergedValues: Partial<JobLine>,
): Record<string, string> {
  const editedColumns = local?.editedColumns.split(',') ?? [];
  const isEdited = (column: string) => editedColumns.includes('*') || editedColumns.includes(column);
  const alreadyStoredValues = Object.entries(receivedValues).filter(([column]) => !isEdited(column));
  const storedItem: Record<string, unknown> = { ...local, ...Object.fromEntries(alreadyStoredValues) };
  return Object.fromEntries(
    Object.entries(mergedValues).filter(([column, value]) => (storedItem[column] ?? '') !== value),
  ) as Record<string, string>;
}

/**
 * Prepares the update of an item after the inventory checks of two people were merged. `mergedValues` are the names of
 * all checks and the item's results in them. Values that the server doesn't have yet are added to the change log, so
 * that they are uploaded. `haveRemoteChecksChanged` says whether a colleague has changed the list of checks.
 */
function prepareItemUpdate(
  item: ItemVersions,
  mergedValues: Partial<JobLine>,
  haveRemoteChecksChanged: boolean,
): Statement[] {
  const { local, receivedValues = {} } = item;
  const valuesToStore = findValuesToStore(item, mergedValues);
  if (!local) {
    // The item has just been received, so find it by its server key (`riid`). Only inventory items count, which have
    // "Y" in `rcinvent`, because other rows of the table may have the same key.
    return prepareLoggedUpdate('Remcost', valuesToStore, `Y${receivedValues.riid}`, { key: 'rcinvent || riid' });
  }
  // If a colleague has changed the list of checks, and this item has pending results, the item gets a new timestamp.
  // The timestamp tells other phones that the results of both people were merged, and that no result was overwritten by
  // accident.
  const needsTimestamp = haveRemoteChecksChanged && local.editedColumns;
  const timestamp: Record<string, string> = needsTimestamp ? { lastupdated: timestampForMerge() } : {};
  return [
    ...prepareUnloggedUpdate('Remcost', timestamp, local.tableID),
    ...prepareLoggedUpdate('Remcost', valuesToStore, local.tableID, { serverValues: receivedValues }),
  ];
}

/**
 * Returns the names of a job's inventory checks on the server, such as "Loading,Delivery". Each received item has these
 * names in `rcmarktypeall`. Returns undefined if they are the same as on this device.
 *
 * An empty text means that a colleague has deleted the last check. But new items have no names of checks either, until
 * they are found in a check. So an empty text only counts for items that had checks before.
 */
function findRemoteCheckNames(localCheckNames: string, items: readonly ItemVersions[]): string | undefined {
  const receivedNames = items.flatMap(({ receivedValues }) => receivedValues?.rcmarktypeall ?? []);
  const differentNames = receivedNames.find((names) => names && names !== localCheckNames);
  if (differentNames !== undefined) return differentNames;
  const hasItemLostChecks = items.some(
    ({ receivedValues, base }) => receivedValues?.rcmarktypeall === '' && base?.rcmarktypeall,
  );
  const areAllChecksDeleted = localCheckNames && hasItemLostChecks && !receivedNames.some(Boolean);
  return areAllChecksDeleted ? '' : undefined;
}

/**
 * Returns the names of a job's inventory checks from before the user has edited them. The items may have different
 * names, because a large job is sent in several requests. Names that the server still has are preferred, then names
 * that the user hasn't entered.
 */
function findBaseCheckNames(items: readonly ItemVersions[], localCheckNames: string, remoteCheckNames: string): string {
  const baseCheckNames = items.flatMap(({ base }) => base?.rcmarktypeall || []);
  return (
    baseCheckNames.find((names) => names === remoteCheckNames) ??
    baseCheckNames.find((names) => names !== localCheckNames) ??
    baseCheckNames[0] ??
    ''
  );
}

/**
 * Returns the versions of each item that a three-way merge of its check results needs: `base` from before the user's
 * pending changes, `local` from this device, and `remote` from the server. A new item has no `base`.
 */
async function readItemVersions(
  run: SyncRun,
  localItems: readonly LocalItem[],
  receivedItems: readonly Partial<JobLine>[],
): Promise<ItemVersions[]> {
  const receivedById = new Map(receivedItems.map((item) => [Number(item.tableID), item]));
  const editsByItem = await readPendingEdits(run, 'Remcost', new Set(localItems.map(({ tableID }) => tableID)));
  return localItems.map((local) => {
    const edits = [...(editsByItem.get(local.tableID) ?? [])];
    const valuesBeforeEdits = edits
      .filter(([, { baseAndSentValues }]) => baseAndSentValues.length)
      .map(([column, { baseAndSentValues }]) => [column, baseValueOf(baseAndSentValues)]);
    const isNewItem = local.editedColumns.includes('*');
    const base = isNewItem ? undefined : { ...local, ...Object.fromEntries(valuesBeforeEdits) };
    const receivedValues = receivedById.get(local.tableID);
    return { local, base, receivedValues, remote: receivedValues || base ? { ...base, ...receivedValues } : undefined };
  });
}

/** The names of a job's inventory checks, such as "Loading,Delivery", in the three versions of a merge. */
type CheckNames = Record<keyof MergeVersions<string>, string>;

/** Returns the names of a job's inventory checks, or undefined if the server has the same names as this device. */
function findCheckNames(localCheckNames: string, items: readonly ItemVersions[]): CheckNames | undefined {
  const remoteCheckNames = findRemoteCheckNames(localCheckNames, items);
  if (remoteCheckNames === undefined) return undefined;
  const baseCheckNames = findBaseCheckNames(items, localCheckNames, remoteCheckNames);
  return { base: baseCheckNames, local: localCheckNames, remote: remoteCheckNames };
}

/**
 * Returns the received items that aren't on this device yet, and that have the server's inventory checks. Such an item
 * only has the version that was received.
 */
const findNewItems = (receivedItems: readonly Partial<JobLine>[], remoteCheckNames: string): ItemVersions[] =>
  receivedItems
    .filter((item) => !item.tableID && remoteCheckNames && item.rcmarktypeall === remoteCheckNames)
    .map((item) => ({ receivedValues: item, remote: item }));

const TOO_MANY_CHECKS =
  'A job can have 10 checks, and a colleague has begun some as well. These are gone, with their ticks:\n\n%1';

/**
 * Merges the inventory checks of a job if the server has other checks than this device. For example, Ann has added the
 * check "Delivery" here, and Ben has added "Unpacking" on another phone. Afterwards the job has both checks, and each
 * item has its results of both checks. If the job then has too many checks, some are dropped, and the user gets a
 * notice.
 */
async function mergeChecksOfJob(
  run: SyncRun,
  localItems: readonly LocalItem[],
  receivedItems: readonly Partial<JobLine>[],
  { notices }: IncomingRows,
): Promise<Statement[]> {
  const editedItem = localItems.find(({ editedColumns }) => editedColumns)!;
  const { rcmarktypeall: localCheckNames, rpidnumber: jobNumber } = editedItem;
  const itemsOnDevice = await readItemVersions(run, localItems, receivedItems);
  const checkNames = findCheckNames(localCheckNames, itemsOnDevice);
  if (!checkNames) return [];

  const items = [...itemsOnDevice, ...findNewItems(receivedItems, checkNames.remote)];
  const { lines: mergedItems, droppedCheckNames } = mergeChecks(checkNames, items);
  const droppedChecks = droppedCheckNames.map((checkName) => `${jobNumber}, ${checkName}`).join('\n');
  if (droppedChecks) notices.push({ title: 'Too Many Checks', text: TOO_MANY_CHECKS, params: droppedChecks });
  // The updated items are new changes, which have to be uploaded with another request.
  run.syncResult.needsAnotherRequest = true;
  const haveRemoteChecksChanged = checkNames.remote !== checkNames.base;
  // If a colleague has deleted all checks, items that the server hasn't sent stay as they are.
  return items.flatMap((item, index) =>
    item.receivedValues || checkNames.remote
      ? prepareItemUpdate(item, mergedItems[index]!, haveRemoteChecksChanged)
      : [],
  );
}

/**
 * Merges the inventory checks, such as "Loading" and "Delivery", of the received jobs with those on this device. Jobs
 * in which the user has changed neither checks nor results are left out, because there is nothing to merge.
 */
export async function prepareMergedCheckLists(run: SyncRun, incoming: IncomingRows): Promise<Statement[]> {
  const { rowsToStore, obsoleteChangeIds } = incoming;
  const receivedItems = (rowsToStore.Remcost ?? []).filter(
    ({ rcmarktypeall: checkNames }) => typeof checkNames === 'string',
  );
  if (!receivedItems.length) return [];
  const jobNumbers = [...new Set(receivedItems.map(({ rpidnumber: jobNumber }) => jobNumber))];
  const localItems = await readItemsWithChecks(run, jobNumbers, obsoleteChangeIds);
  const statements: Statement[] = [];
  for (const [jobNumber, itemsOfJob] of groupBy(localItems, (item) => item.rpidnumber)) {
    const hasPendingChanges = itemsOfJob.some(({ editedColumns }) => editedColumns);
    if (!hasPendingChanges) continue;
    const receivedOfJob = receivedItems.filter((item) => item.rpidnumber === jobNumber) as Partial<JobLine>[];
    statements.push(...(await mergeChecksOfJob(run, itemsOfJob, receivedOfJob, incoming)));
  }
  return statements;
}

/** A change of an item's inventory checks that the server has acknowledged recently. */
interface UploadedCheckChange extends MergeableChange {
  /** The server key of the item (`riid`). */
  itemKey: string;
}

/** Reads the changes of inventory checks that the server has acknowledged recently, in the order of the changes. */
async function readUploadedCheckChanges({ db }: SyncRun): Promise<UploadedCheckChange[]> {
  // The table `Taken` has the changes that the server has acknowledged recently. `sid` is the row ID of the changed
  // item, and `sdata` the changed columns. The names of all columns for checks begin with "rcmark".
  const query = `SELECT Taken.*, riid AS itemKey FROM Taken JOIN Remcost ON Remcost.tableID = CAST(sid AS INTEGER)
    WHERE stable = 'Remcost' AND instr(sdata, 'rcmark') ORDER BY Taken.tableID`;
  const entries = await database.qp<AcknowledgedEntry & { itemKey: string }>({ query, db });
  return entries.map((entry) => ({ ...parseMergeableChange(entry), itemKey: entry.itemKey }));
}

/**
 * Returns the numbers of the jobs in which a colleague has overwritten the names of the inventory checks, after this
 * device had already uploaded other names. Each item has the names of all checks of its job in the column
 * `rcmarktypeall`, such as "Loading,Delivery".
 */
function findJobsWithOverwrittenCheckNames(
  receivedItems: readonly ReceivedRow[],
  uploadedChanges: readonly UploadedCheckChange[],
): Set<string> {
  const nameChanges = uploadedChanges.filter(({ columns }) => columns.includes('rcmarktypeall'));
  const nameChangeByItem = new Map(nameChanges.map((change) => [change.itemKey, change]));
  const jobNumbers = new Set<string>();
  for (const item of receivedItems) {
    const { riid: itemKey, rcmarktypeall: checkNames } = item;
    const nameChange = nameChangeByItem.get(String(itemKey));
    if (!nameChange) continue;
    const uploadedCheckNames = lastSentValueOf(nameChange.baseAndSentValues.rcmarktypeall);
    const areNamesDifferent = checkNames && checkNames !== uploadedCheckNames;
    // The timestamp of the received item shows whether the colleague's phone knew the uploaded names.
    if (areNamesDifferent && isUnknownToColleague(nameChange, item)) jobNumbers.add(nameChange.job);
  }
  return jobNumbers;
}

/**
 * Moves the columns of the inventory checks back into the change log. The other columns of the change remain
 * acknowledged.
 */
function prepareResendingOfChecks(change: MergeableChange): Statement[] {
  const checkColumns = change.columns.filter(isCheckColumn);
  const otherColumns = change.columns.filter((column) => !isCheckColumn(column));
  return [
    prepareChangeInsert({ ...change, columns: [...checkColumns, 'lastupdated'] }),
    { sql: 'UPDATE Taken SET sdata = ? WHERE tableID = ?', values: [otherColumns.join(), change.changeId] },
  ];
}

/**
 * Uploads check results again if a colleague has overwritten the names of the job's inventory checks. For example, Ann
 * has uploaded the new second check "Delivery" with its results, and at the same moment Ben has uploaded "Unpacking" as
 * the second check. Now Ann's results would count for "Unpacking".
 *
 * Therefore Ann's results become pending changes again. When the received items are stored, the checks of both people
 * are merged.
 */
export async function resendOverwrittenCheckResults(
  run: SyncRun,
  receivedItems: readonly ReceivedRow[] = [],
): Promise<void> {
  const uploadedChanges = await readUploadedCheckChanges(run);
  const jobsToResend = findJobsWithOverwrittenCheckNames(receivedItems, uploadedChanges);
  const changesToResend = uploadedChanges.filter(({ job }) => jobsToResend.has(job));
  // `delm` runs the statements in one transaction, without adding them to the change log.
  if (changesToResend.length)
    await database.delm({ statements: changesToResend.flatMap(prepareResendingOfChecks), db: run.db });
}
