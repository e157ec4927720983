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
 * The crew checks the inventory of a job several times. Each item has the names of all these checks in `rcmarktypeall`,
 * such as "Loading,Delivery". The results are in numbered columns: `rcmarkoff2` is the result of the second check.
 *
 * So if Ann adds "Delivery" as the second check and Ben "Unpacking" at the same time, `rcmarkoff2` has the results of
 * different checks, and can't be merged by itself. If Ben sends his check first, Ann's phone merges the names to
 * "Loading,Unpacking,Delivery". Then her results move to `rcmarkoff3`.
 */

/** `editedColumns` are the columns with pending changes, separated by commas, or "*" if all columns are pending. */
type LocalItem = JobLine & { editedColumns: string };

/**
 * Reads the items of those jobs in which checks or their results have pending changes. Items without any checks are
 * left out, unless the user has just deleted the last check.
 */
function readItemsWithChecks(
  { db }: SyncRun,
  jobNumbers: readonly unknown[],
  obsoleteChangeIds: readonly number[],
): Promise<LocalItem[]> {
  // "A" is a new item, and "D" a deleted one. The names of all columns for checks begin with "rcmark".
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

interface ItemVersions extends MergeVersions<Partial<JobLine>> {
  local?: LocalItem;
  /** Only the columns that the server has sent. The others haven't changed there, but are also in `remote`. */
  receivedValues?: Partial<JobLine>;
}

/**
 * Merged values are stored after the received rows. At that time, the item already has the received values, except in
 * columns that the user has edited.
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

function prepareItemUpdate(
  item: ItemVersions,
  mergedValues: Partial<JobLine>,
  haveRemoteChecksChanged: boolean,
): Statement[] {
  const { local, receivedValues = {} } = item;
  const valuesToStore = findValuesToStore(item, mergedValues);
  if (!local) {
    // The item has just been received, so its row ID isn't known yet. Other rows may have the same `riid`, but only
    // items of the inventory have "Y" in `rcinvent`.
    return prepareLoggedUpdate('Remcost', valuesToStore, `Y${receivedValues.riid}`, { key: 'rcinvent || riid' });
  }
  // The timestamp tells other phones that the results of both people were merged, and not overwritten by accident.
  const needsTimestamp = haveRemoteChecksChanged && local.editedColumns;
  const timestamp: Record<string, string> = needsTimestamp ? { lastupdated: timestampForMerge() } : {};
  return [
    ...prepareUnloggedUpdate('Remcost', timestamp, local.tableID),
    ...prepareLoggedUpdate('Remcost', valuesToStore, local.tableID, { serverValues: receivedValues }),
  ];
}

/**
 * Returns undefined if the server has the same checks as this device, and an empty text if a colleague has deleted the
 * last one. New items have no names of checks either, so an empty text only counts for items that had checks before.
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
 * The items may have different names, because a large job is sent in several requests. Names that the server still has
 * are preferred, then names that the user hasn't entered.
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
      .filter(([, { possibleServerValues }]) => possibleServerValues.length)
      .map(([column, { possibleServerValues }]) => [column, baseValueOf(possibleServerValues)]);
    const isNewItem = local.editedColumns.includes('*');
    const base = isNewItem ? undefined : { ...local, ...Object.fromEntries(valuesBeforeEdits) };
    const receivedValues = receivedById.get(local.tableID);
    return { local, base, receivedValues, remote: receivedValues || base ? { ...base, ...receivedValues } : undefined };
  });
}

type CheckNames = Record<keyof MergeVersions<string>, string>;

function findCheckNames(localCheckNames: string, items: readonly ItemVersions[]): CheckNames | undefined {
  const remoteCheckNames = findRemoteCheckNames(localCheckNames, items);
  if (remoteCheckNames === undefined) return undefined;
  const baseCheckNames = findBaseCheckNames(items, localCheckNames, remoteCheckNames);
  return { base: baseCheckNames, local: localCheckNames, remote: remoteCheckNames };
}

const findNewItems = (receivedItems: readonly Partial<JobLine>[], remoteCheckNames: string): ItemVersions[] =>
  receivedItems
    .filter((item) => !item.tableID && remoteCheckNames && item.rcmarktypeall === remoteCheckNames)
    .map((item) => ({ receivedValues: item, remote: item }));

const TOO_MANY_CHECKS =
  'A job can have 10 checks, and a colleague has begun some as well. These are gone, with their ticks:\n\n%1';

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
  run.syncResult.needsAnotherRequest = true;
  const haveRemoteChecksChanged = checkNames.remote !== checkNames.base;
  // If a colleague has deleted all checks, items that the server hasn't sent stay as they are.
  return items.flatMap((item, index) =>
    item.receivedValues || checkNames.remote
      ? prepareItemUpdate(item, mergedItems[index]!, haveRemoteChecksChanged)
      : [],
  );
}

/** Run the statements after the received rows are stored. */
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

interface UploadedCheckChange extends MergeableChange {
  itemKey: string;
}

async function readUploadedCheckChanges({ db }: SyncRun): Promise<UploadedCheckChange[]> {
  // `Taken` has the changes that the server has acknowledged recently, with the changed columns in `sdata`.
  const query = `SELECT Taken.*, riid AS itemKey FROM Taken JOIN Remcost ON Remcost.tableID = CAST(sid AS INTEGER)
    WHERE stable = 'Remcost' AND instr(sdata, 'rcmark') ORDER BY Taken.tableID`;
  const entries = await database.qp<AcknowledgedEntry & { itemKey: string }>({ query, db });
  return entries.map((entry) => ({ ...parseMergeableChange(entry), itemKey: entry.itemKey }));
}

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
    const uploadedCheckNames = lastSentValueOf(nameChange.possibleServerValues.rcmarktypeall);
    const areNamesDifferent = checkNames && checkNames !== uploadedCheckNames;
    if (areNamesDifferent && isUnknownToColleague(nameChange, item)) jobNumbers.add(nameChange.job);
  }
  return jobNumbers;
}

/** The other columns of the change stay acknowledged. */
function prepareResendingOfChecks(change: MergeableChange): Statement[] {
  const checkColumns = change.columns.filter(isCheckColumn);
  const otherColumns = change.columns.filter((column) => !isCheckColumn(column));
  return [
    prepareChangeInsert({ ...change, columns: [...checkColumns, 'lastupdated'] }),
    { sql: 'UPDATE Taken SET sdata = ? WHERE tableID = ?', values: [otherColumns.join(), change.changeId] },
  ];
}

/**
 * Ann's phone has sent "Delivery" as the second check, with its results. If Ben's phone sends "Unpacking" as the second
 * check at the same moment, Ann's results count for "Unpacking". So they become pending again. Call this before the
 * received items are merged.
 */
export async function resendOverwrittenCheckResults(
  run: SyncRun,
  receivedItems: readonly ReceivedRow[] = [],
): Promise<void> {
  const uploadedChanges = await readUploadedCheckChanges(run);
  const jobsToResend = findJobsWithOverwrittenCheckNames(receivedItems, uploadedChanges);
  const changesToResend = uploadedChanges.filter(({ job }) => jobsToResend.has(job));
  if (changesToResend.length)
    await database.delm({ statements: changesToResend.flatMap(prepareResendingOfChecks), db: run.db });
}
