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
import { translateLoginPage as translate } from '#session/language/loginLanguage';
import { type BackupText, splitIntoChunks, writeBackup } from './backupText';

/**
 * What is exported, and where to: the data of a user to a file ("File") or to the server ("Sync"), or the reference
 * data that all users of the device share to the server ("Sync_Codes").
 */
export type BackupKind = 'File' | 'Sync' | 'Sync_Codes';

const CHUNK_LENGTH = 1_048_576;

/** The server hasn't accepted the backup. The message is the reason. */
class UploadError extends Error {
  override readonly name = 'UploadError';
}

/** Uploads a backup to the server in chunks, one after another. Throws an error if the server refuses one. */
async function upload(name: string, { parts, length }: BackupText, login: Login): Promise<void> {
  const file = { fiencoding: 'text/txt', fitype: 'Backup', fifilename: `Tavu Backup ${name}`, guid: device.randomId() };
  const chunkCount = Math.ceil(length / CHUNK_LENGTH);
  let chunkNumber = 0;
  for await (const chunk of splitIntoChunks(parts, CHUNK_LENGTH)) {
    chunkNumber++;
    const position = `${chunkNumber} / ${chunkCount}`;
    const fileRow = { ...file, fidata: chunk, firef: position };
    const { outcome, reason } = await sync.sendRows(true, { File: [fileRow] }, login);
    if (outcome !== 'done') throw new UploadError(reason);
  }
}

/** Creates a backup of a user's database, or of the reference data that all users of the device share. */
async function createBackup(kind: BackupKind, name: string): Promise<BackupText> {
  if (kind === 'Sync_Codes') return writeBackup(name, database.getDb('code'));
  // Sign out the current user first, because their session must not continue with the data of another user.
  if (current.sync.username && current.sync.username !== name) await user.logout();
  await database.openUser(name);
  return writeBackup(name, database.getDb(name));
}

/** Creates a backup, and saves it to a file or uploads it. Returns false if the user hasn't saved the file. */
async function createAndDeliver(kind: BackupKind, login: Login): Promise<boolean> {
  const name = kind === 'Sync_Codes' ? 'CODE' : login.username;
  const backup = await createBackup(kind, name);
  current.loginUser = login.username;
  if (kind === 'File') return !!(await files.saveFile('Tavu_Backup.dat', new Blob(backup.parts)));
  await upload(name, backup, login);
  return true;
}

/**
 * Exports a backup from the sign-in page. First checks the name and password that the user has typed. If these are
 * wrong, returns the problem, so that the page can show it.
 */
export const exportBackup = (kind: BackupKind, typedLogin: Login): Promise<LoginProblem | undefined> =>
  spinner.showDuring(async () => {
    const { name: username, verdict } = await identifyUser(typedLogin.username, typedLogin.password);
    if (!isLoginAccepted(verdict)) return findLoginProblem(verdict);
    const login = { username, password: typedLogin.password };
    try {
      if (await createAndDeliver(kind, login))
        void message.alert(translate('Your backup has been exported.'), { title: translate('Export Complete') });
    } catch (error) {
      database.err('Backup')(error);
      const reason = error instanceof UploadError ? translate(error.message) : '';
      const text = [translate('Your backup cannot be exported.'), reason].filter(Boolean).join('\n\n');
      void message.alert(text, { title: translate('Export Failed') });
    }
    return undefined;
  });
