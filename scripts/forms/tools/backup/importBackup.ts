import { readUnsentMessages } from '#core/mail/outbox';
import { storeUserCodes } from '#core/user/session';
import { setStyle } from '#core/user/settings';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { database, type ExportedData } from '#database/database';
import type { Code } from '#database/rows';
import type { SqlRow } from '#device/sql/sql';
import { loadCodesAll } from '#records/codes/loadCodes';
import { current } from '#session/current';
import { varcheck } from '#values/varcheck';
import { isPasswordSetting } from '../settings/settingsList';
import { parseBackup } from './backupText';
import { removeSentChanges } from './removeSentChanges';

/** Whether a name is that of the signed-in user. They may sign in with their staff code, number or e-mail address. */
function isCurrentUser(name: string): boolean {
  const { ccode, cnumber, cemail } = current.user;
  return [current.sync.username, ccode, cnumber, cemail].some((userName) => varcheck.match(userName, name));
}

/**
 * Whether a code holds a password, a web address or an e-mail address. These come only from the office. Otherwise a
 * manipulated file could lead users to another page, for example to pay there.
 */
const isProtected = ({ ctype, ccode, cvalue, ckeyaction }: { [column in keyof Code]?: unknown }): boolean =>
  (ctype === 'Setting' && isPasswordSetting(String(ccode))) || /:\/\/|@/.test(`${cvalue} ${ckeyaction}`);

/**
 * Removes all protected codes from a backup, and those that would replace a protected code of this device. An imported
 * code replaces the one with the same key.
 */
async function removeProtectedCodes(data: ExportedData): Promise<ExportedData> {
  const codesOfDevice = await database.q({ table: 'Code' });
  const protectedKeys = new Set(codesOfDevice.filter(isProtected).map(({ rowid }) => rowid));
  const canImport = (row: SqlRow) => !isProtected(row) && !(row.rowid && protectedKeys.has(String(row.rowid)));
  return data.map((entry, index) => {
    const isListOfCodes = data[index - 1] === 'Code';
    return isListOfCodes ? (entry as SqlRow[]).filter(canImport) : entry;
  });
}

/**
 * Whether the device has changes that are not sent yet. The backup could contain them too, and they would then be sent
 * twice. This also counts changes that the number on the sync button leaves out, such as hours without a job. Changed
 * codes can't be duplicated, and events are not entered by users.
 */
async function hasUnsentChanges(): Promise<boolean> {
  const query = "SELECT 1 FROM Sync WHERE stable NOT IN ('Event', 'Code') LIMIT 1";
  return (await database.qp({ query })).length > 0 || (await readUnsentMessages()).length > 0;
}

const QUESTION_FOR_CODES =
  'This replaces codes and settings of everybody who uses this device. Do you wish to continue?';

/** Imports a backup, either all of it or nothing. Returns the reason for the user if it isn't imported. */
export async function importBackup(text: string): Promise<string | undefined> {
  const backup = parseBackup(text);
  if (!backup) return 'This file is not a whole Tavu backup. Nothing was changed.';
  if (backup.name.toUpperCase() === 'CODE') {
    const options = { title: 'Import Backup', buttons: ['Continue', 'Cancel'], danger: true };
    if (!(await message.askYesNo(QUESTION_FOR_CODES, options))) return 'Nothing was changed.';
    await database.importData('CODE', await removeProtectedCodes(backup.data));
    await loadCodesAll();
    return undefined;
  }
  // Otherwise a file that somebody has made up could open another user's data, or send changes in their name.
  if (!isCurrentUser(backup.name)) return 'This backup belongs to another user, who must login to import it.';
  // Otherwise two new jobs could have the same temporary number, or a backup could be imported and sent twice.
  if (await hasUnsentChanges()) return 'This device has changes that are not sent yet. Please sync them first.';
  const remaining = await removeSentChanges(await removeProtectedCodes(backup.data));
  if (!remaining) return 'Nothing was changed.';
  await database.importData(current.sync.username, remaining.data, remaining.isSameDatabase);
  // The backup may have brought back settings that the user had changed.
  if (await loadCodesAll()) storeUserCodes();
  current.jobCount = await database.recordCount('Removal');
  return undefined;
}

/** Imports the file that the user has chosen, and tells them whether it has worked. */
export const restoreBackup = (chosenFile: File): Promise<unknown> =>
  attempt('Import', async () => {
    const refusal = await spinner.showDuring(async () => importBackup(await chosenFile.text()));
    if (!refusal) await setStyle();
    await message.alert(refusal ?? 'Import complete', { title: refusal ? 'Import Failed' : '' });
  });
