import { files } from '#core/media/files';
import { sync } from '#core/sync/sync';
import type { Login } from '#core/sync/wire/request';
import { isLoginAccepted } from '#core/user/credentials';
import { identifyUser } from '#core/user/identify';
import { findLoginProblem, type LoginProblem } from '#core/user/problems';
import { user } from '#core/user/user';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { database } from '#database/database';
import { device } from '#device/device';
import { current } from '#session/current';
import { translateLoginPage as say } from '#session/language/loginLanguage';
import { type BackupText, splitIntoChunks, writeBackup } from './backupText';

/** A user's data as a file on the device, or sent to the office; or the codes of the device, sent to the office. */
export type BackupKind = 'File' | 'Sync' | 'Sync_Codes';

const CHUNK_LENGTH = 1_048_576;

/** The office hasn't accepted the backup. The message is the reason. */
class UploadError extends Error {
  override readonly name = 'UploadError';
}

/** Sends a backup to the office in chunks, one after another. Stops when the office doesn't accept one. */
async function upload(name: string, { parts, length }: BackupText, login: Login): Promise<void> {
  const file = { fiencoding: 'text/txt', fitype: 'Backup', fifilename: `Tavu Backup ${name}`, guid: device.randomId() };
  const chunkCount = Math.ceil(length / CHUNK_LENGTH);
  let chunkNumber = 0;
  for await (const fidata of splitIntoChunks(parts, CHUNK_LENGTH)) {
    const firef = `${++chunkNumber} / ${chunkCount}`;
    const { outcome, reason } = await sync.sendRows(true, { File: [{ ...file, fidata, firef }] }, login);
    if (outcome !== 'done') throw new UploadError(reason);
  }
}

/** Writes the backup of a user's database, or of the codes that all users of the device share. */
async function createBackup(kind: BackupKind, name: string): Promise<BackupText> {
  if (kind === 'Sync_Codes') return writeBackup(name, database.getDb('code'));
  // Sign out the current user first, because their session must not continue with the data of another user.
  if (current.sync.username && current.sync.username !== name) await user.logout();
  await database.openUser(name);
  return writeBackup(name, database.getDb(name));
}

/** Creates a backup and saves or sends it. Returns false if the user has cancelled saving the file. */
async function createAndDeliver(kind: BackupKind, login: Login): Promise<boolean> {
  const name = kind === 'Sync_Codes' ? 'CODE' : login.username;
  const backup = await createBackup(kind, name);
  current.loginUser = login.username;
  if (kind === 'File') return !!(await files.saveFile('Tavu_Backup.dat', new Blob(backup.parts)));
  await upload(name, backup, login);
  return true;
}

/**
 * Exports a backup from the sign-in page, after checking the name and password of the user. Returns what is wrong with
 * them, if anything.
 */
export const exportBackup = (kind: BackupKind, typedLogin: Login): Promise<LoginProblem | undefined> =>
  spinner.showDuring(async () => {
    const { name: username, verdict } = await identifyUser(typedLogin.username, typedLogin.password);
    if (!isLoginAccepted(verdict)) return findLoginProblem(verdict);
    const login = { username, password: typedLogin.password };
    try {
      if (await createAndDeliver(kind, login))
        void message.alert(say('Your backup has been exported.'), { title: say('Export Complete') });
    } catch (error) {
      database.err('Backup')(error);
      const reason = error instanceof UploadError ? say(error.message) : '';
      const text = [say('Your backup cannot be exported.'), reason].filter(Boolean).join('\n\n');
      void message.alert(text, { title: say('Export Failed') });
    }
    return undefined;
  });
