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

const translate = language.translateLoginPage;

export type WizardPanel = 'start' | 'codes' | 'login' | 'finish';

export const wizardState = createState({
  panel: 'start' as WizardPanel,
  fields: emptyLoginFields(),
  problem: undefined as LoginProblem | undefined,
  /** The button "Support" is hidden while the user types, because the keyboard needs the space. */
  isSupportVisible: true,
});

function goBack(): void {
  const isLocked = loginSteps.isBusy() || wizardState.panel === 'finish';
  const isSignedIn = !!current.sync.username;
  // The function is removed after each tap on the back button, so set it again.
  if (isLocked) currentVisit().setBackFunction(goBack);
  else if (isSignedIn) navigate.goBack();
  else void navigate.toPage('login'); // this page isn't in the history
}

export const wizardForm = {
  async show({ visit }: PageEvent): Promise<void> {
    await language.getDeviceLanguage();
    hidePassword();
    Object.assign(wizardState, {
      panel: installation.isSetUp() ? 'codes' : 'start',
      fields: user.initLogin(),
      problem: undefined,
      isSupportVisible: true,
    });
    visit.setBackFunction(goBack);
  },

  start(): void {
    wizardState.panel = 'codes';
  },

  async sync(submitEvent: Event): Promise<void> {
    if (await submitLogin(wizardState, submitEvent, loginFlow.setUpDevice)) wizardState.panel = 'login';
  },

  async login(submitEvent: Event): Promise<void> {
    if (await submitLogin(wizardState, submitEvent, loginFlow.signIn)) wizardState.panel = 'finish';
  },

  run(): void {
    // The level "3" keeps the event on this device.
    event.add({ ...event.wrapper(), level: '3', brief: 'Setup Wizard Completed', details: '' }).catch(event.err);
    wizardState.fields = emptyLoginFields();
    navigate.clearHistory();
    navToStart();
  },

  async loadTeamViewer(): Promise<void> {
    const { buttonIndex, input1 } = await message.prompt(
      translate('Please enter the Teamviewer Support ID given to you by Brantlow Support'),
      { title: translate('Support ID'), buttons: ['Ok', translate('Cancel')] },
    );
    if (buttonIndex === 1) startTeamViewer(input1);
  },

  hideSupport({ target }: Event): void {
    wizardState.isSupportVisible = !(target as Element).matches('input');
  },

  showSupport(): void {
    wizardState.isSupportVisible = true;
  },
};
