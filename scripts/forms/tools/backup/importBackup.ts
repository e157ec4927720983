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

/** People sign in with their staff code, their number or their e-mail address. */
function isOwn(name: string): boolean {
  const { ccode, cnumber, cemail } = current.user;
  return [current.sync.username, ccode, cnumber, cemail].some((own) => varcheck.match(own, name));
}

/** Passwords, and addresses to which the app leads: these come from the office alone, never from a file. */
const isGuarded = ({ ctype, ccode, cvalue, ckeyaction }: { [column in keyof Code]?: unknown }): boolean =>
  (ctype === 'Setting' && isPasswordSetting(String(ccode))) || /:\/\/|@/.test(`${cvalue} ${ckeyaction}`);

/** A code takes the place of the one with its key, so the guarded ones of this device keep theirs. */
async function withoutGuarded(data: ExportedData): Promise<ExportedData> {
  const kept = new Set((await database.q({ table: 'Code' })).filter(isGuarded).map(({ rowid }) => rowid));
  const isHarmless = (row: SqlRow) => !isGuarded(row) && !(row.rowid && kept.has(String(row.rowid)));
  return data.map((entry, place) => (data[place - 1] === 'Code' ? (entry as SqlRow[]).filter(isHarmless) : entry));
}

/**
 * Whether anything waits here that a backup could bring once more, such as hours that belong to no job: the number on
 * the sync button leaves those out. A code is known by its key, and an event is nothing that the user has entered.
 */
async function hasUnsent(): Promise<boolean> {
  const query = "SELECT 1 FROM Sync WHERE stable NOT IN ('Event', 'Code') LIMIT 1";
  return (await database.qp({ query })).length > 0 || (await readUnsentMessages()).length > 0;
}

const FOR_ALL = 'This replaces codes and settings of everybody who uses this device. Do you wish to continue?';

/** Adds a backup to the device, all of it or nothing. Answers why it is refused, if it is. */
export async function importBackup(text: string): Promise<string | undefined> {
  const backup = parseBackup(text);
  if (!backup) return 'This file is not a whole Tavu backup. Nothing was changed.';
  if (backup.name.toUpperCase() === 'CODE') {
    if (!(await message.askYesNo(FOR_ALL, { title: 'Import Backup', buttons: ['Continue', 'Cancel'], danger: true })))
      return 'Nothing was changed.';
    await database.importData('CODE', await withoutGuarded(backup.data));
    await loadCodesAll();
    return undefined;
  }
  // Else a few typed lines would open anybody's data, or send changes in his name.
  if (!isOwn(backup.name)) return 'This backup belongs to another user, who must login to import it.';
  // Two new jobs of one number would become one, and a backup read twice would send its new rows twice.
  if (await hasUnsent()) return 'This device has changes that are not sent yet. Please sync them first.';
  const news = await removeSentChanges(await withoutGuarded(backup.data));
  if (!news) return 'Nothing was changed.';
  await database.importData(current.sync.username, news.data, news.isSameDatabase);
  // Unsent settings have come back too.
  if (await loadCodesAll()) storeUserCodes();
  current.jobCount = await database.recordCount('Removal');
  return undefined;
}

/** Brings a backup back, and tells what became of it. */
export const restoreBackup = (chosen: File): Promise<unknown> =>
  attempt('Import', async () => {
    const refusal = await spinner.showDuring(async () => importBackup(await chosen.text()));
    if (!refusal) await setStyle();
    await message.alert(refusal ?? 'Import complete', { title: refusal ? 'Import Failed' : '' });
  });
