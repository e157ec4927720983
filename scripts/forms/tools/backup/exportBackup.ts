import { files } from '#core/media/files';
import { sync } from '#core/sync/sync';
import type { Login } from '#core/sync/wire/request';
import { isAccepted } from '#core/user/credentials';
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

/** To a file on the device, to the office, or the codes to the office. */
export type BackupKind = 'File' | 'Sync' | 'Sync_Codes';

const CHUNK = 1_048_576;

/** The office did not take it, for this reason. */
class UploadError extends Error {
  override readonly name = 'UploadError';
}

/** One chunk after the other, and none after one that the office did not take. */
async function upload(name: string, { parts, length }: BackupText, login: Login): Promise<void> {
  const file = { fiencoding: 'text/txt', fitype: 'Backup', fifilename: `Tavu Backup ${name}`, guid: device.randomId() };
  let number = 0;
  for await (const fidata of splitIntoChunks(parts, CHUNK)) {
    const firef = `${++number} / ${Math.ceil(length / CHUNK)}`;
    const { outcome, reason } = await sync.sendRows(true, { File: [{ ...file, fidata, firef }] }, login);
    if (outcome !== 'done') throw new UploadError(reason);
  }
}

async function read(kind: BackupKind, name: string): Promise<BackupText> {
  if (kind === 'Sync_Codes') return writeBackup(name, database.getDb('code'));
  // Nobody's session may go on with the data of somebody else.
  if (current.sync.username && current.sync.username !== name) await user.logout();
  await database.openUser(name);
  return writeBackup(name, database.getDb(name));
}

/** Answers whether it went: the user may close the share sheet. */
async function deliver(kind: BackupKind, login: Login): Promise<boolean> {
  const name = kind === 'Sync_Codes' ? 'CODE' : login.username;
  const backup = await read(kind, name);
  current.loginUser = login.username;
  if (kind === 'File') return !!(await files.saveFile('Tavu_Backup.dat', new Blob(backup.parts)));
  await upload(name, backup, login);
  return true;
}

/** Copies a whole database off the device for who could also sign in; answers what is wrong with his login. */
export const exportBackup = (kind: BackupKind, typed: Login): Promise<LoginProblem | undefined> =>
  spinner.showDuring(async () => {
    const { name: username, verdict } = await identifyUser(typed.username, typed.password);
    if (!isAccepted(verdict)) return findLoginProblem(verdict);
    const login = { username, password: typed.password };
    try {
      if (await deliver(kind, login))
        void message.alert(say('Your backup has been exported.'), { title: say('Export Complete') });
    } catch (error) {
      database.err('Backup')(error);
      const reason = error instanceof UploadError ? say(error.message) : '';
      const text = [say('Your backup cannot be exported.'), reason].filter(Boolean).join('\n\n');
      void message.alert(text, { title: say('Export Failed') });
    }
    return undefined;
  });
