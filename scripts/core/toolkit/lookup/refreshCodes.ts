import { addReason } from '#core/sync/requests/syncDialogs';
import { type SyncResult, sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { code } from '#records/codes/code';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { type AnyLookupEntries, columnText, isContainer, storedKind } from './entries';
import { readLookupCodes, sortRows } from './lookupRows';
import { packerList } from './packerList';

type Rows = readonly object[];

/** So many locations are more than anybody reads, and may not be all that the office has. */
const MANY = 490;
const NARROW =
  'If the location that you are looking for is not in display, try narrowing your search by entering the location code in part or full.';
const QUESTION = 'Are you sure you want to proceed? This might take a long time.';

/** The requests of one refresh are one action to the office. */
async function asAction(work: () => Promise<Rows>): Promise<Rows | undefined> {
  try {
    await sync.newSyncID();
    const rows = await work();
    void sync.finaliseSync();
    return rows;
  } catch (error) {
    sync.catchSync(error);
    return undefined;
  }
}

const tellFailure = (answer: SyncResult) =>
  message.popup(addReason('The Codes refresh failed to complete.', answer), 'long');

async function searchLocations(entries: AnyLookupEntries, text: string): Promise<Rows> {
  const answer = await sync.sendRequest({
    process: 'getsync',
    type: 'Barcode',
    barcode: `Location:${text}`,
    barcodetype: 'Container,Crate,Inventory,Location,Object,Storage',
    username: current.user.ccode,
  });
  const rows = (await readLookupCodes(entries)).filter((row) =>
    columnText(row, 'ccode').toUpperCase().startsWith(text),
  );
  if (answer.outcome !== 'done') tellFailure(answer);
  else if (!rows.length) void message.alert('No matching locations found.');
  return sortRows(entries, rows);
}

async function fetchKind(entries: AnyLookupEntries, text: string): Promise<Rows> {
  const { kind } = entries;
  const answer = await sync.syncCode(storedKind(kind), kind === 'Container' ? text : '', true);
  if (answer.outcome !== 'done') tellFailure(answer);
  if (kind === 'Labour') return packerList();
  if (kind !== 'Container') return sortRows(entries, code.branchFilter(await readLookupCodes(entries)));
  const { Code: received = [] } = answer.updates;
  return sortRows(entries, received.length ? received.filter(isContainer) : await readLookupCodes(entries));
}

async function fetchRows(entries: AnyLookupEntries, text: string): Promise<Rows | undefined> {
  const limit = getSetting('BlankLocationSearch').value;
  if (entries.location !== undefined && text && limit) {
    // "Yes", or any other word, sets no least length.
    const least = Number.parseInt(limit, 10) || 0;
    if (text.length >= least) return asAction(() => searchLocations(entries, text.toUpperCase()));
    void message.alert('Blank Location Search is disabled. Please enter more than %1 characters.', { params: least });
    return undefined;
  }
  const answer = await message.confirm(QUESTION, { title: 'Refresh Codes' });
  return answer === 1 ? asAction(() => fetchKind(entries, text)) : undefined;
}

/** Asks the office for the lookup's codes. Answers the rows to list now; nothing when the list stays as it is. */
export async function refreshCodes(entries: AnyLookupEntries, searchText: string): Promise<Rows | undefined> {
  const rows = await fetchRows(entries, searchText.trim());
  if (entries.location !== undefined && rows && rows.length > MANY) void message.alert(NARROW);
  return rows?.length ? rows : undefined;
}
