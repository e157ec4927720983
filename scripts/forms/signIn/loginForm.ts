import { navToStart } from '#core/app/startPage';
import { startup } from '#core/app/startup';
import { sendForSignedOutUsers } from '#core/mail/automaticMessages';
import { navigate } from '#core/navigation/navigate';
import { sync } from '#core/sync/sync';
import { normalizeUserName } from '#core/user/credentials';
import { needsCodes } from '#core/user/download';
import type { LoginProblem } from '#core/user/problems';
import { countPendingByUser } from '#core/user/signedOutUsers';
import type { LoginFields } from '#core/user/signIn';
import { user } from '#core/user/user';
import { visibleCommands } from '#core/view/controls/commands';
import { choose } from '#core/view/dialogs/actionSheet';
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

const UNFINISHED = 'A Code sync was started but did not finish. Please login again to refresh the codes.';

/** What the page shows. */
export const state = createState({
  fields: emptyLoginFields(),
  problem: undefined as LoginProblem | undefined,
  /** Whether the device belongs to a company and has its codes. */
  isSetUp: false,
  /** Whose changes wait here, and how many. */
  unsentWork: '',
});

/** Receives the codes anew without signing in; the office wants to know who asks. */
async function getCodes({ username, password }: LoginFields): Promise<void> {
  const isDone = await sync.getCodes({ username: normalizeUserName(username), password });
  event.quickAdd(isDone ? 'Codes Refreshed by User' : 'Code Refresh by User Failed');
}

const say = language.translateLoginPage;

const TYPE_IT = 'Please type your password here: a backup holds the data of your customers.';

/** Whoever holds the phone could press this: the password that the device keeps doesn't count. */
async function backUp(kind: BackupKind, fields: LoginFields): Promise<void> {
  if (!state.fields.password) {
    state.problem = { field: 'password', text: TYPE_IT };
    return;
  }
  const { exportBackup } = await import('#forms/tools/backup/exportBackup');
  state.problem = await exportBackup(kind, fields);
}

async function backUpCodes(fields: LoginFields): Promise<void> {
  const question = say(
    'Are you sure you want to sync all codes back to Brantlow as a backup? This might take a long time.',
  );
  if (await message.askYesNo(question, { title: say('Backup Codes?') })) await backUp('Sync_Codes', fields);
}

const signIn = (fields: LoginFields) => (needsCodes() ? loginFlow.first : loginFlow.user)(fields);

function beginWork(): void {
  state.fields = emptyLoginFields();
  navigate.clearHistory();
  navToStart();
}

const chooseFile = (): Promise<File | undefined> =>
  new Promise((resolve) => {
    // An iPhone forgets a field that stands nowhere while the user looks for his file.
    const chooser = Object.assign(document.createElement('input'), { type: 'file', hidden: true });
    document.body.append(chooser);
    chooser.onchange = chooser.oncancel = () => {
      chooser.remove();
      resolve(chooser.files?.[0]);
    };
    chooser.click();
  });

/** A backup goes to its own user only, so he signs in with it. */
async function bringBack(fields: LoginFields): Promise<void> {
  const chosen = await chooseFile();
  if (!chosen) return;
  state.problem = await signIn(fields);
  if (state.problem) return;
  await (await import('#forms/tools/backup/importBackup')).restoreBackup(chosen);
  beginWork();
}

const isSetUp = () => state.isSetUp;

const deviceCommands = (fields: LoginFields) => [
  { text: say('Export Backup'), visible: isSetUp, run: () => backUp('File', fields) },
  { text: say('Import Backup'), run: () => bringBack(fields) },
  { text: say('Sync Backup'), visible: isSetUp, run: () => backUp('Sync', fields) },
  { text: say('Sync Codes Backup'), visible: isSetUp, run: () => backUpCodes(fields) },
  { text: say('Refresh Codes'), visible: isSetUp, run: () => getCodes(fields) },
];

const readLeft = async (): Promise<void> => {
  state.unsentWork = (await countPendingByUser())
    .map(({ name, pendingChanges }) => `${name}: ${pendingChanges}`)
    .join(', ');
};

const MINUTE = 60_000;

/** What somebody has left goes without him as soon as there is a network. */
async function followLeft(username: string, isAlone: boolean): Promise<void> {
  await startup.ready;
  if (username) return;
  await readLeft();
  if (!state.unsentWork || isAlone) return;
  await sendForSignedOutUsers();
  await readLeft();
}

/** The first page of who is not remembered today. */
export const loginForm = {
  async show({ visit }: PageEvent): Promise<void> {
    spinner.forceReset();
    await language.getDeviceLanguage();
    void sync.newSyncID('STOP');
    navigate.clearHistory();
    hidePassword();
    const last = user.initLogin();
    const isOther = loginSteps.isRunning() && current.loginUser !== last.username;
    // Who starts the download while somebody is signed in finds himself here in the middle of it.
    const isWhole = hasCodesSynced() || loginSteps.isBusy();
    Object.assign(state, {
      isSetUp: installation.isSetUp() && isWhole,
      fields: isOther ? { ...emptyLoginFields(), username: current.loginUser } : last,
      problem: isWhole ? undefined : { text: UNFINISHED },
    });
    const send = () => void followLeft(current.sync.username, isOffline()).catch(event.err);
    visit.addEffect(send);
    // A phone may have a network before it can reach the office.
    const timer = setInterval(send, MINUTE);
    visit.onEnd(() => clearInterval(timer));
    // The office's settings say whether a vehicle is asked for. What was typed meanwhile stays.
    void startup.ready.then(() => {
      if (!isOther) state.fields = { ...state.fields, vehicle: state.fields.vehicle || user.initLogin().vehicle };
    });
  },

  async login(submit: Event): Promise<void> {
    if (await submitLogin(state, submit, signIn)) beginWork();
  },

  openWizard: (): Promise<boolean> => navigate.toPage('wizard'),

  /** What can be done for the device itself. */
  async manageSelect({ currentTarget }: Event): Promise<void> {
    const form = (currentTarget as HTMLButtonElement).form as HTMLFormElement;
    const fields = readLogin(state, form);
    if (!fields) return;
    await waitForStartup();
    await (await choose(visibleCommands(deviceCommands(fields))))?.run();
    focusProblem(form, state.problem);
  },
};
