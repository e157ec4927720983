import { readUnsentMessages } from '#core/mail/outbox';
import { storeUserCodes } from '#core/user/session';
import { setStyle } from '#core/user/settings';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { database, type ExportedData } from '#database/database';
import type { ReferenceData } from '#database/rows';
import type { SqlRow } from '#device/sql/sql';
import { loadCodesAll } from '#records/codes/loadCodes';
import { current } from '#session/current';
import { varcheck } from '#values/varcheck';
import { isPasswordSetting } from '../settings/settingsList';
import { parseBackup } from './backupText';
import { removeSentChanges } from './removeSentChanges';

/** People can sign in with their staff code, number or e-mail address. */
function isCurrentUser(name: string): boolean {
  const { ccode, cnumber, cemail } = current.user;
  return [current.sync.username, ccode, cnumber, cemail].some((userName) => varcheck.match(userName, name));
}

const ADDRESS = /:\/\/|@/;

/**
 * Passwords and addresses may only come from the server. Otherwise a manipulated backup file could lead users to a fake
 * page, for example to pay there.
 */
function isProtected(row: { [column in keyof ReferenceData]?: unknown }): boolean {
  const { ctype: type, ccode: name, cvalue: value, ckeyaction: defaultValue } = row;
  const isPassword = type === 'Setting' && isPasswordSetting(String(name));
  return isPassword || ADDRESS.test(`${value} ${defaultValue}`);
}

async function removeProtectedCodes(data: ExportedData): Promise<ExportedData> {
  const codesOfDevice = await database.q({ table: 'Code' });
  const protectedKeys = new Set(codesOfDevice.filter(isProtected).map(({ rowid: key }) => key));
  const canImport = (row: SqlRow) => {
    const { rowid: key } = row;
    const wouldOverwriteProtectedRow = !!key && protectedKeys.has(String(key));
    return !isProtected(row) && !wouldOverwriteProtectedRow;
  };
  return data.map((entry, index) => {
    const isReferenceData = data[index - 1] === 'Code'; // the rows of a table follow its name
    return isReferenceData ? (entry as SqlRow[]).filter(canImport) : entry;
  });
}

/** Ignores events, which users don't enter, and changed settings (`Code`), which can't be duplicated. */
async function hasUnsentChanges(): Promise<boolean> {
  const query = "SELECT 1 FROM Sync WHERE stable NOT IN ('Event', 'Code') LIMIT 1";
  return (await database.qp({ query })).length > 0 || (await readUnsentMessages()).length > 0;
}

const REPLACE_CODES_QUESTION =
  'This replaces codes and settings of everybody who uses this device. Do you wish to continue?';

async function importReferenceData(data: ExportedData): Promise<string | undefined> {
  const options = { title: 'Import Backup', buttons: ['Continue', 'Cancel'], danger: true };
  const isConfirmed = await message.askYesNo(REPLACE_CODES_QUESTION, options);
  if (!isConfirmed) return 'Nothing was changed.';
  await database.importData('CODE', await removeProtectedCodes(data));
  await loadCodesAll();
  return undefined;
}

/** If the backup isn't imported, returns the reason for the user. An import that fails changes nothing. */
export async function importBackup(text: string): Promise<string | undefined> {
  const backup = parseBackup(text);
  if (!backup) return 'This file is not a whole Tavu backup. Nothing was changed.';
  const isReferenceData = backup.name.toUpperCase() === 'CODE';
  if (isReferenceData) return importReferenceData(backup.data);
  // Only accept the user's own backup. With a manipulated file, somebody could open another user's data or send changes
  // in their name.
  if (!isCurrentUser(backup.name)) return 'This backup belongs to another user, who must login to import it.';
  // Don't mix the backup with unsent changes, because two new jobs could have the same temporary number, or the same
  // changes could be sent twice.
  if (await hasUnsentChanges()) return 'This device has changes that are not sent yet. Please sync them first.';
  const remaining = await removeSentChanges(await removeProtectedCodes(backup.data));
  if (!remaining) return 'Nothing was changed.';
  await database.importData(current.sync.username, remaining.data, remaining.isSameDatabase);
  // The backup may have restored other settings. Store them for the next time when the user signs in.
  const isLoaded = await loadCodesAll();
  if (isLoaded) storeUserCodes();
  current.jobCount = await database.recordCount('Removal');
  return undefined;
}

export const restoreBackup = (chosenFile: File): Promise<unknown> =>
  attempt('Import', async () => {
    const refusal = await spinner.showDuring(async () => importBackup(await chosenFile.text()));
    if (!refusal) await setStyle();
    await message.alert(refusal ?? 'Import complete', { title: refusal ? 'Import Failed' : '' });
  });
