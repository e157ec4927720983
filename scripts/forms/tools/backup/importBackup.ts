import { keepUserCodes } from '#core/user/session';
import { database } from '#database/database';
import { loadCodesAll } from '#records/codes/loadCodes';
import { current } from '#session/current';
import { varcheck } from '#values/varcheck';
import { readBackup } from './backupText';
import { withoutSent } from './sentSince';

/** People sign in with their staff code, their number or their e-mail address. */
function isOwn(name: string): boolean {
  const { ccode, cnumber, cemail } = current.user;
  return [current.sync.username, ccode, cnumber, cemail].some((own) => varcheck.match(own, name));
}

/** Adds a backup to the device, all of it or nothing. Answers why it is refused, if it is. */
export async function importBackup(text: string): Promise<string | undefined> {
  const backup = readBackup(text);
  if (!backup) return 'This file is not a whole Tavu backup. Nothing was changed.';
  if (backup.name.toUpperCase() === 'CODE') {
    await database.importData('CODE', backup.data);
    await loadCodesAll();
    return undefined;
  }
  // Else a few typed lines would open anybody's data, or send changes in his name.
  if (!isOwn(backup.name)) return 'This backup belongs to another user, who must login to import it.';
  // Two new jobs of one number would become one, and a backup read twice would send its new rows twice.
  if (current.syncCount) return 'This device has changes that are not sent yet. Please sync them first.';
  const data = await withoutSent(backup.data);
  if (!data) return 'Nothing was changed.';
  await database.importData(current.sync.username, data);
  // Unsent settings have come back too.
  if (await loadCodesAll()) keepUserCodes();
  current.jobCount = await database.recordCount('Removal');
  return undefined;
}
