/*
 * Guides the user through the setup in four panels: welcome, first sync, login and finish.
 * `wizardState.panel` names the panel to draw. The view only reads this state and hands each click
 * and submit to `wizardForm`. The two middle panels share `formPanel`, which replaces their fields
 * with the progress of `loginSteps` while a step is running.
 */
import { current } from '#session/current';
import '#styles/core/signIn.css';
import { html, nothing, type TemplateResult } from 'lit';
import { page } from '#core/view/pages/page';
import { copyright } from '#core/view/shell/chrome';
import { credentialFields, generalProblem, optionalVehicleField, rememberCheckbox } from '#forms/signIn/loginFields';
import { loginSteps } from '#forms/signIn/loginSteps';
import { wizardForm as form, type WizardPanel, wizardState } from '#forms/signIn/wizardForm';
import { language } from '#records/codes/language';

const translate = language.translateLoginPage;

/**
 * Makes a new copy at each call, so the fields get the current values. Writing to the copy would
 * not change `wizardState` itself.
 */
const getFormView = () => ({ prefix: 'wizard', ...wizardState }) as const;

const paragraph = (content: string) => html`<p>${translate(content)}</p>`;

const startPanel = () => html`
  <section id="wizardStart">
    <h1>${translate('Setup Wizard')}</h1>
    ${paragraph('Welcome to Tavu. This wizard will guide you through the setup process.')}
    <button type="button" class="wide" @click=${form.start}>${translate("Let's Go")}</button>
    <small>${translate('To complete this wizard you need the username and password that your System Administrator or Brantlow Support issued to you.')}</small>
  </section>`;

/**
 * While a step is running, the fields are hidden but not removed, so the inputs keep what was
 * typed. `title` must arrive translated, but `buttonText` is translated here. `novalidate` turns
 * off the browser's own checks, so `onSubmit` also runs with empty fields. The focus events used
 * here bubble, unlike `focus` and `blur`, so one pair on the form covers all its inputs.
 */
const formPanel = (
  id: string,
  title: string,
  onSubmit: (event: Event) => unknown,
  content: TemplateResult,
  buttonText: string,
) => html`
  <form id=${id} @submit=${onSubmit} @focusin=${form.hideSupport} @focusout=${form.showSupport} novalidate>
    <h1>${title}</h1>
    <div ?hidden=${loginSteps.isBusy()}>
      ${content}${generalProblem(wizardState.problem)}
      <button class="wide">${translate(buttonText)}</button>
    </div>
    ${loginSteps.isBusy() ? loginSteps.view() : nothing}
  </form>`;

/**
 * The number stays outside the translated text, so the translations need only the words.
 */
const codesPanel = () =>
  formPanel(
    'wizardCodes',
    `1. ${translate('Initial Sync')}`,
    form.sync,
    html`
      ${paragraph('The setup wizard will now update your device with the codes and settings from your primary Brantlow System. Please be aware this may take a few minutes to complete and it is preferable to do when using a WIFI connection')}
      ${credentialFields(getFormView())}
      ${paragraph('Select Start Sync to continue')}`,
    'Start Sync',
  );

/**
 * Shows the credentials from the same state as the sync panel, and adds the vehicle and the choice
 * to be remembered.
 */
const loginPanel = () =>
  formPanel(
    'wizardLogin',
    `2. ${translate('Login')}`,
    form.login,
    html`
      ${paragraph('Next Login to the system using the Username and Password provided to you by your System Administrator or Brantlow Support Team Member')}
      ${credentialFields(getFormView())}${optionalVehicleField(getFormView())}${rememberCheckbox(getFormView())}`,
    'Login',
  );

const finishPanel = () => html`
  <section id="wizardFinish">
    <h1>3. ${translate('Setup Completed Successfully')}</h1>
    ${paragraph('Congratulations. The Wizard has completed successfully. You are ready to get started!')}
    <button type="button" class="wide" @click=${form.run}>${translate('Start using Tavu')}</button>
  </section>`;

/**
 * The type demands a function for each `WizardPanel`. A new panel without one fails the type
 * check, which is why the call below needs no `?.`.
 */
const panels: Record<WizardPanel, () => TemplateResult> = {
  start: startPanel,
  codes: codesPanel,
  login: loginPanel,
  finish: finishPanel,
};

/**
 * The page has no frame as long as `current.sync` holds no username. The support button always
 * stays in the page, and only a class hides it.
 */
export default page(
  form,
  { title: 'Setup Wizard', forceTitle: true, isFrameless: () => !current.sync.username },
  () => html`
    <div class="login wizard">
      ${panels[wizardState.panel]()}
      <button type="button" class="quiet wide ${wizardState.isSupportVisible ? '' : 'alwaysHide'}" id="wizardSupportButton"
        @click=${form.loadTeamViewer}>${translate('Support')}</button>
      <footer><small class="copyright">${copyright()}</small></footer>
    </div>`,
);
