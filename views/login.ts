import '#styles/core/signIn.css';
import { html, nothing } from 'lit';
import { icon } from '#core/view/controls/icons';
import { page } from '#core/view/pages/page';
import { copyright } from '#core/view/shell/chrome';
import {
  credentialFields,
  generalProblem,
  optionalVehicleField,
  rememberCheckbox,
  showPasswordCheckbox,
} from '#forms/signIn/loginFields';
import { loginForm as form, loginState } from '#forms/signIn/loginForm';
import { loginSteps } from '#forms/signIn/loginSteps';
import { language } from '#records/codes/language';
import { current } from '#session/current';

const translate = language.translateLoginPage;

const wizardButton = () => html`
  <button type="button" class="quiet wide" @click=${form.openWizard}>${translate('Setup Wizard')}</button>`;

const formContent = () => {
  const formView = { prefix: 'login', ...loginState } as const;
  return html`
    ${credentialFields(formView)}
    ${optionalVehicleField(formView)}
    <div class="loginTicks">${rememberCheckbox(formView)}${showPasswordCheckbox()}</div>
    ${generalProblem(loginState.problem)}
    <button class="wide" id="loginButton">${translate('Login')}</button>
    ${loginState.unsentChanges && html`<p class="loginNote">${translate('Not sent to the office yet: %1').replace('%1', () => loginState.unsentChanges)}</p>`}
    ${loginState.isSetUp ? nothing : wizardButton()}`;
};

const deviceButton = () => html`
  <button type="button" class="quiet" id="btnLoginRefresh" aria-label=${translate(loginState.isSetUp ? 'Refresh Codes' : 'Import Backup')} @click=${form.manageSelect}>
    ${icon('more')}
  </button>`;

/** The form stays in the page during a login, so that the fields still have their values if the login fails. */
export default page(
  form,
  { title: 'Login', forceTitle: true, isFrameless: true },
  () => html`
    <form class="login" @submit=${form.login} novalidate>
      <div class="loginName">
        <h1>Tavu</h1>
        <p>${translate('Welcome to Tavu')}</p>
      </div>
      <div ?hidden=${loginSteps.isBusy()}>${formContent()}</div>
      ${loginSteps.isBusy() ? html`<div>${loginSteps.view()}</div>` : nothing}
      <footer>
        <small id="loginVersion">Version ${current.platform.version}</small>
        <small class="copyright">${copyright()}</small>
        ${loginSteps.isBusy() ? nothing : deviceButton()}
      </footer>
    </form>`,
);
