import { navToStart } from '#core/app/startPage';
import { startup } from '#core/app/startup';
import { sendForSignedOutUsers } from '#core/mail/automaticMessages';
import { navigate } from '#core/navigation/navigate';
import { sync } from '#core/sync/sync';
import { normalizeUserName } from '#core/user/credentials';
import { needsReferenceData } from '#core/user/download';
import type { LoginProblem } from '#core/user/problems';
import { countPendingByUser } from '#core/user/signedOutUsers';
import type { LoginFields } from '#core/user/signIn';
import { user } from '#core/user/user';
import { visibleCommands } from '#core/view/controls/commands';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import type { PageEvent } from '#core/view/pages/page';
import type { BackupKind } from '#forms/tools/backup/exportBackup';
import { language } from '#records/codes/language';
import { event } from '#records/messages/event';
import { installation } from '#session/access/installation';
import { hasCodesSynced } from '#session/access/login';
import { createState, current } from '#session/current';
import { hidePassword } from './loginFields';
import { loginFlow } from './loginFlow';
import { loginSteps } from './loginSteps';
import { emptyLoginFields, focusProblem, readLogin, submitLogin, waitForStartup } from './submitLogin';

const CODES_UNFINISHED_TEXT = 'A Code sync was started but did not finish. Please login again to refresh the codes.';

export const loginState = createState({
  fields: emptyLoginFields(),
  problem: undefined as LoginProblem | undefined,
  /** Whether the device is set up for a company, and has downloaded its reference data. */
  isSetUp: false,
  /** The users with pending changes on this device, and how many they have, such as "JS: 3". */
  unsentChanges: '',
});

async function refreshCodes({ username, password }: LoginFields): Promise<void> {
  const isDone = await sync.getCodes({ username: normalizeUserName(username), password });
  event.quickAdd(isDone ? 'Codes Refreshed by User' : 'Code Refresh by User Failed');
}

const translate = language.translateLoginPage;

const PASSWORD_NEEDED_TEXT = 'Please type your password here: a backup holds the data of your customers.';

/**
 * The user has to type their password, even if the device remembers it. Otherwise, anybody who holds the phone could
 * export the data.
 */
async function exportData(kind: BackupKind, fields: LoginFields): Promise<void> {
  if (!loginState.fields.password) {
    loginState.problem = { field: 'password', text: PASSWORD_NEEDED_TEXT };
    return;
  }
  const { exportBackup } = await import('#forms/tools/backup/exportBackup');
  loginState.problem = await exportBackup(kind, fields);
}

async function exportCodes(fields: LoginFields): Promise<void> {
  const question = translate(
    'Are you sure you want to sync all codes back to Brantlow as a backup? This might take a long time.',
  );
  const isConfirmed = await message.askYesNo(question, { title: translate('Backup Codes?') });
  if (isConfirmed) await exportData('Sync_Codes', fields);
}

const setUpIfNeededAndSignIn = (fields: LoginFields) =>
  (needsReferenceData() ? loginFlow.setUpAndSignIn : loginFlow.signIn)(fields);

function openStartPage(): void {
  loginState.fields = emptyLoginFields();
  navigate.clearHistory();
  navToStart();
}

const chooseFile = (): Promise<File | undefined> =>
  new Promise((resolve) => {
    // Add the field to the page. Otherwise, an iPhone may delete it while the user is looking for the file.
    const fileInput = Object.assign(document.createElement('input'), { type: 'file', hidden: true });
    document.body.append(fileInput);
    fileInput.onchange = fileInput.oncancel = () => {
      fileInput.remove();
      resolve(fileInput.files?.[0]);
    };
    fileInput.click();
  });

/** Signs the user in first, because a backup belongs to the user who has exported it. */
async function importBackup(fields: LoginFields): Promise<void> {
  const backupFile = await chooseFile();
  if (!backupFile) return;
  loginState.problem = await setUpIfNeededAndSignIn(fields);
  if (loginState.problem) return;
  await (await import('#forms/tools/backup/importBackup')).restoreBackup(backupFile);
  openStartPage();
}

const isSetUp = () => loginState.isSetUp;

const createDeviceCommands = (fields: LoginFields) => [
  { text: translate('Export Backup'), visible: isSetUp, run: () => exportData('File', fields) },
  { text: translate('Import Backup'), run: () => importBackup(fields) },
  { text: translate('Sync Backup'), visible: isSetUp, run: () => exportData('Sync', fields) },
  { text: translate('Sync Codes Backup'), visible: isSetUp, run: () => exportCodes(fields) },
  { text: translate('Refresh Codes'), visible: isSetUp, run: () => refreshCodes(fields) },
];

const readUnsentChanges = async (): Promise<void> => {
  const users = await countPendingByUser();
  loginState.unsentChanges = users.map(({ name, pendingChanges }) => `${name}: ${pendingChanges}`).join(', ');
};

const MINUTE = 60_000;

/** Does nothing while somebody is signed in (`username`), because another part of the app sends the changes then. */
async function sendUnsentChanges(username: string, isDeviceOffline: boolean): Promise<void> {
  await startup.ready;
  if (username) return;
  await readUnsentChanges();
  if (!loginState.unsentChanges || isDeviceOffline) return;
  await sendForSignedOutUsers();
  await readUnsentChanges();
}

export const loginForm = {
  async show({ visit }: PageEvent): Promise<void> {
    spinner.forceReset();
    await language.getDeviceLanguage();
    void sync.newSyncID('STOP'); // the requests of the next login don't belong to the previous action
    navigate.clearHistory();
    hidePassword();
    const lastLogin = user.initLogin();
    // If a login is running while this page opens again, show the name of that user.
    const isOtherUser = loginSteps.isRunning() && current.loginUser !== lastLogin.username;
    // If the user downloads all reference data again, they are signed out, and this page opens. While the download is
    // running, incomplete data is no problem.
    const hasReferenceData = hasCodesSynced() || loginSteps.isBusy();
    Object.assign(loginState, {
      isSetUp: installation.isSetUp() && hasReferenceData,
      fields: isOtherUser ? { ...emptyLoginFields(), username: current.loginUser } : lastLogin,
      problem: hasReferenceData ? undefined : { text: CODES_UNFINISHED_TEXT },
    });
    const send = () => void sendUnsentChanges(current.sync.username, isOffline()).catch(event.err);
    visit.addEffect(send);
    // Retry each minute, because the server may not reply as soon as there is a network.
    const timer = setInterval(send, MINUTE);
    visit.onEnd(() => clearInterval(timer));
    // The settings, which are loaded now, decide whether there is a field for the vehicle. Fill in the last vehicle,
    // unless the user has already typed one.
    void startup.ready.then(() => {
      if (!isOtherUser)
        loginState.fields = { ...loginState.fields, vehicle: loginState.fields.vehicle || user.initLogin().vehicle };
    });
  },

  async login(submitEvent: Event): Promise<void> {
    if (await submitLogin(loginState, submitEvent, setUpIfNeededAndSignIn)) openStartPage();
  },

  openWizard: (): Promise<boolean> => navigate.toPage('wizard'),

  /** Opens the menu with commands for this device, such as "Import Backup". */
  async manageSelect({ currentTarget }: Event): Promise<void> {
    const form = (currentTarget as HTMLButtonElement).form as HTMLFormElement;
    const fields = readLogin(loginState, form);
    if (!fields) return;
    await waitForStartup();
    const command = await showActionSheet(visibleCommands(createDeviceCommands(fields)));
    await command?.run();
    focusProblem(form, loginState.problem);
  },
};
