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
 * The data of a user is exported to a file ("File") or to the server ("Sync"). "Sync_Codes" sends the reference data,
 * which all users of the device share.
 */
export type BackupKind = 'File' | 'Sync' | 'Sync_Codes';

const CHUNK_LENGTH = 1_048_576;

class UploadError extends Error {
  override readonly name = 'UploadError';
}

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

async function createBackup(kind: BackupKind, name: string): Promise<BackupText> {
  if (kind === 'Sync_Codes') return writeBackup(name, database.getDb('code'));
  // Sign out the current user first, because their session must not continue with the data of another user.
  if (current.sync.username && current.sync.username !== name) await user.logout();
  await database.openUser(name);
  return writeBackup(name, database.getDb(name));
}

/** Returns false if the user hasn't saved the file. */
async function createAndDeliver(kind: BackupKind, login: Login): Promise<boolean> {
  const name = kind === 'Sync_Codes' ? 'CODE' : login.username;
  const backup = await createBackup(kind, name);
  current.loginUser = login.username;
  if (kind === 'File') return !!(await files.saveFile('Tavu_Backup.dat', new Blob(backup.parts)));
  await upload(name, backup, login);
  return true;
}

/** Checks the typed name and password first. If they are wrong, returns the problem. */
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
