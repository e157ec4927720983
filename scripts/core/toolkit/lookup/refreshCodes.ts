import { addReason } from '#core/sync/requests/syncDialogs';
import { type SyncResult, sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { code } from '#records/codes/code';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { type AnyLookupOptions, columnText, isContainer, storedKind } from './entries';
import { readLookupCodes, sortRows } from './lookupRows';
import { packerList } from './packerList';

type Rows = readonly object[];

/** With more locations than this, the user is asked to narrow the search, because the server may have even more. */
const MANY_LOCATIONS = 490;
const NARROW_SEARCH_TEXT =
  'If the location that you are looking for is not in display, try narrowing your search by entering the location code in part or full.';
const CONFIRM_TEXT = 'Are you sure you want to proceed? This might take a long time.';

/** Returns undefined after an error. */
async function runAsOneSync(refresh: () => Promise<Rows>): Promise<Rows | undefined> {
  try {
    await sync.newSyncID();
    const rows = await refresh();
    void sync.finaliseSync();
    return rows;
  } catch (error) {
    sync.catchSync(error); // logs the error and hides the busy indicator
    return undefined;
  }
}

const showFailure = (result: SyncResult) =>
  message.popup(addReason('The Codes refresh failed to complete.', result), 'long');

async function fetchLocations(options: AnyLookupOptions, codeStart: string): Promise<Rows> {
  const result = await sync.sendRequest({
    process: 'getsync',
    type: 'Barcode',
    barcode: `Location:${codeStart}`,
    barcodetype: 'Container,Crate,Inventory,Location,Object,Storage',
    username: current.user.ccode,
  });
  const locations = (await readLookupCodes(options)).filter((row) =>
    columnText(row, 'ccode').toUpperCase().startsWith(codeStart),
  );
  if (result.outcome !== 'done') showFailure(result);
  else if (!locations.length) void message.alert('No matching locations found.');
  return sortRows(options, locations);
}

/** There are many containers for works of art, so only those that match the search text are downloaded. */
async function fetchCodes(options: AnyLookupOptions, searchText: string): Promise<Rows> {
  const { kind } = options;
  const codeToFind = kind === 'Container' ? searchText : '';
  const result = await sync.syncCode(storedKind(kind), codeToFind);
  if (result.outcome !== 'done') showFailure(result);
  // The list of staff begins with the people of the current job.
  if (kind === 'Labour') return packerList();
  if (kind !== 'Container') return sortRows(options, code.branchFilter(await readLookupCodes(options)));
  const { Code: downloadedRows = [] } = result.updates;
  const rows = downloadedRows.length ? downloadedRows.filter(isContainer) : await readLookupCodes(options);
  return sortRows(options, rows);
}

/** A search for locations needs no confirmation. Instead, a setting says how many characters the user has to type. */
async function fetchRows(options: AnyLookupOptions, searchText: string): Promise<Rows | undefined> {
  const minLengthSetting = getSetting('BlankLocationSearch').value;
  const isLocationSearch = options.location !== undefined && !!searchText && !!minLengthSetting;
  if (isLocationSearch) {
    // The setting may also be a word such as "Yes". Then any length is allowed.
    const minLength = Number.parseInt(minLengthSetting, 10) || 0;
    if (searchText.length >= minLength) return runAsOneSync(() => fetchLocations(options, searchText.toUpperCase()));
    void message.alert('Blank Location Search is disabled. Please enter more than %1 characters.', {
      params: minLength,
    });
    return undefined;
  }
  const isConfirmed = (await message.confirm(CONFIRM_TEXT, { title: 'Refresh Codes' })) === 1;
  return isConfirmed ? runAsOneSync(() => fetchCodes(options, searchText)) : undefined;
}

/** Returns undefined if the list stays as it is. */
export async function refreshCodes(options: AnyLookupOptions, searchText: string): Promise<Rows | undefined> {
  const rows = await fetchRows(options, searchText.trim());
  if (options.location !== undefined && rows && rows.length > MANY_LOCATIONS) void message.alert(NARROW_SEARCH_TEXT);
  return rows?.length ? rows : undefined;
}
