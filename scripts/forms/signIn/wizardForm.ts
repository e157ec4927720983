import { navToStart } from '#core/app/startPage';
import { startTeamViewer } from '#core/app/support';
import { navigate } from '#core/navigation/navigate';
import type { LoginProblem } from '#core/user/problems';
import { user } from '#core/user/user';
import { message } from '#core/view/dialogs/message';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit } from '#core/view/pages/visit';
import { language } from '#records/codes/language';
import { event } from '#records/messages/event';
import { installation } from '#session/access/installation';
import { createState, current } from '#session/current';
import { hidePassword } from './loginFields';
import { loginFlow } from './loginFlow';
import { loginSteps } from './loginSteps';
import { emptyLoginFields, submitLogin } from './submitLogin';

const say = language.translateLoginPage;

/** In the order in which the user goes through them; there is no way back. */
export type Panel = 'start' | 'codes' | 'login' | 'finish';

/** What the page shows. */
export const state = createState({
  panel: 'start' as Panel,
  fields: emptyLoginFields(),
  problem: undefined as LoginProblem | undefined,
  /** Support is out of the way while somebody types. */
  isSupportVisible: true,
});

/** The login page has cleared the history, and who came from there must find his way back. Who is signed in never lands on it. */
function leave(): void {
  if (loginSteps.isBusy() || state.panel === 'finish') currentVisit().setBackFunction(leave);
  else if (current.sync.username) navigate.goBack();
  else void navigate.toPage('login');
}

/** Leads a new device to its first working day, one step at a time. */
export const wizardForm = {
  async show({ visit }: PageEvent): Promise<void> {
    await language.getDeviceLanguage();
    hidePassword();
    Object.assign(state, {
      panel: installation.isSetUp() ? 'codes' : 'start',
      fields: user.initLogin(),
      problem: undefined,
      isSupportVisible: true,
    });
    visit.setBackFunction(leave);
  },

  start(): void {
    state.panel = 'codes';
  },

  /** The office gives its codes to its own people only: the name typed here stands in the next step too. */
  async sync(submit: Event): Promise<void> {
    if (await submitLogin(state, submit, loginFlow.codes)) state.panel = 'login';
  },

  async login(submit: Event): Promise<void> {
    if (await submitLogin(state, submit, loginFlow.user)) state.panel = 'finish';
  },

  run(): void {
    event.add({ ...event.wrapper(), level: '3', brief: 'Setup Wizard Completed', details: '' }).catch(event.err);
    state.fields = emptyLoginFields();
    navigate.clearHistory();
    navToStart();
  },

  async loadTeamViewer(): Promise<void> {
    const { buttonIndex, input1 } = await message.prompt(
      say('Please enter the Teamviewer Support ID given to you by Brantlow Support'),
      { title: say('Support ID'), buttons: ['Ok', say('Cancel')] },
    );
    if (buttonIndex === 1) startTeamViewer(input1);
  },

  hideSupport({ target }: Event): void {
    state.isSupportVisible = !(target as Element).matches('input');
  },

  showSupport(): void {
    state.isSupportVisible = true;
  },
};
