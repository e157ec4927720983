import { current } from '#session/current';
import '#styles/core/signIn.css';
import { html, nothing, type TemplateResult } from 'lit';
import { page } from '#core/view/pages/page';
import { copyright } from '#core/view/shell/chrome';
import { credentialFields, generalProblem, optionalVehicleField, rememberCheckbox } from '#forms/signIn/loginFields';
import { loginSteps } from '#forms/signIn/loginSteps';
import { wizardForm as form, type Panel, state } from '#forms/signIn/wizardForm';
import { language } from '#records/codes/language';

const say = language.translateLoginPage;

const shown = () => ({ prefix: 'wizard', ...state }) as const;

const text = (words: string) => html`<p>${say(words)}</p>`;

const start = () => html`
  <section id="wizardStart">
    <h1>${say('Setup Wizard')}</h1>
    ${text('Welcome to Tavu. This wizard will guide you through the setup process.')}
    <button type="button" class="wide" @click=${form.start}>${say("Let's Go")}</button>
    <small>${say('To complete this wizard you need the username and password that your System Administrator or Brantlow Support issued to you.')}</small>
  </section>`;

/** During its work a step shows how far it is, in place of what was typed. */
const step = (
  id: string,
  title: string,
  submit: (event: Event) => unknown,
  content: TemplateResult,
  button: string,
) => html`
  <form id=${id} @submit=${submit} @focusin=${form.hideSupport} @focusout=${form.showSupport} novalidate>
    <h1>${title}</h1>
    <div ?hidden=${loginSteps.isBusy()}>
      ${content}${generalProblem(state.problem)}
      <button class="wide">${say(button)}</button>
    </div>
    ${loginSteps.isBusy() ? loginSteps.view() : nothing}
  </form>`;

const codes = () =>
  step(
    'wizardCodes',
    `1. ${say('Initial Sync')}`,
    form.sync,
    html`
      ${text('The setup wizard will now update your device with the codes and settings from your primary Brantlow System. Please be aware this may take a few minutes to complete and it is preferable to do when using a WIFI connection')}
      ${credentialFields(shown())}
      ${text('Select Start Sync to continue')}`,
    'Start Sync',
  );

const login = () =>
  step(
    'wizardLogin',
    `2. ${say('Login')}`,
    form.login,
    html`
      ${text('Next Login to the system using the Username and Password provided to you by your System Administrator or Brantlow Support Team Member')}
      ${credentialFields(shown())}${optionalVehicleField(shown())}${rememberCheckbox(shown())}`,
    'Login',
  );

const finish = () => html`
  <section id="wizardFinish">
    <h1>3. ${say('Setup Completed Successfully')}</h1>
    ${text('Congratulations. The Wizard has completed successfully. You are ready to get started!')}
    <button type="button" class="wide" @click=${form.run}>${say('Start using Tavu')}</button>
  </section>`;

const panels: Record<Panel, () => TemplateResult> = { start, codes, login, finish };

export default page(
  form,
  { title: 'Setup Wizard', forceTitle: true, isFrameless: () => !current.sync.username },
  () => html`
    <div class="login wizard">
      ${panels[state.panel]()}
      <button type="button" class="quiet wide ${state.isSupportVisible ? '' : 'alwaysHide'}" id="wizardSupportButton"
        @click=${form.loadTeamViewer}>${say('Support')}</button>
      <footer><small class="copyright">${copyright()}</small></footer>
    </div>`,
);
