import { navToStart } from '#core/app/startPage';
import { navigate } from '#core/navigation/navigate';
import { sync } from '#core/sync/sync';
import { userName } from '#core/user/credentials';
import { needsCodes } from '#core/user/download';
import type { LoginProblem } from '#core/user/problems';
import type { LoginFields } from '#core/user/signIn';
import { user } from '#core/user/user';
import { choose } from '#core/view/layers/actionSheet';
import { spinner } from '#core/view/layers/spinner';
import { language } from '#records/codes/language';
import { event } from '#records/messages/event';
import { installation } from '#session/access/installation';
import { hasCodesSynced } from '#session/access/login';
import { drawable } from '#session/current';
import { noFields, readEntry, submitEntry } from './loginEntry';
import { hidePassword } from './loginFields';
import { loginFlow } from './loginFlow';
import { loginSteps } from './loginSteps';

const UNFINISHED = 'A Code sync was started but did not finish. Please login again to refresh the codes.';

/** What the page shows. */
export const state = drawable({
  fields: noFields(),
  problem: undefined as LoginProblem | undefined,
  /** Whether the device belongs to a company and has its codes. */
  isSetUp: false,
});

/** Receives the codes anew without signing in; the office wants to know who asks. */
async function getCodes({ username, password }: LoginFields): Promise<void> {
  const isDone = await sync.getCodes({ username: userName(username), password });
  event.quickAdd(isDone ? 'Codes Refreshed by User' : 'Code Refresh by User Failed');
}

/** The first page of who is not remembered today. */
export const loginForm = {
  async show(): Promise<void> {
    await language.getDeviceLanguage();
    spinner.forceReset();
    void sync.newSyncID('STOP');
    navigate.clearHistory();
    const fields = user.initLogin();
    hidePassword(fields.password);
    // Who starts the download while he is signed in finds himself here in the middle of it.
    const isWhole = hasCodesSynced() || loginSteps.isBusy();
    Object.assign(state, {
      isSetUp: installation.isSetUp() && isWhole,
      fields,
      problem: isWhole ? undefined : { text: UNFINISHED },
    });
  },

  async login(submit: Event): Promise<void> {
    if (!(await submitEntry(state, submit, needsCodes() ? loginFlow.first : loginFlow.user))) return;
    state.fields = noFields();
    navigate.clearHistory();
    navToStart();
  },

  openWizard: (): Promise<boolean> => navigate.toPage('wizard'),

  /** What can be done for the device itself. */
  async manageSelect({ currentTarget }: Event): Promise<void> {
    const fields = readEntry(state, (currentTarget as HTMLButtonElement).form as HTMLFormElement);
    if (fields && (await choose(['Refresh Codes']))) await getCodes(fields);
  },
};
