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
import { loginForm as form, state } from '#forms/signIn/loginForm';
import { loginSteps } from '#forms/signIn/loginSteps';
import { language } from '#records/codes/language';
import { current } from '#session/current';

const say = language.translateLoginPage;

const wizard = () => html`
  <button type="button" class="quiet wide" @click=${form.openWizard}>${say('Setup Wizard')}</button>`;

const fields = () => {
  const shown = { prefix: 'login', ...state } as const;
  return html`
    ${credentialFields(shown)}
    ${optionalVehicleField(shown)}
    <div class="loginTicks">${rememberCheckbox(shown)}${showPasswordCheckbox()}</div>
    ${generalProblem(state.problem)}
    <button class="wide" id="loginButton">${say('Login')}</button>
    ${state.unsentWork && html`<p class="loginNote">${say('Not sent to the office yet: %1').replace('%1', () => state.unsentWork)}</p>`}
    ${state.isSetUp ? nothing : wizard()}`;
};

const refresh = () => html`
  <button type="button" class="quiet" id="btnLoginRefresh" aria-label=${say(state.isSetUp ? 'Refresh Codes' : 'Import Backup')} @click=${form.manageSelect}>
    ${icon('more')}
  </button>`;

/** The form stays in the page during the work: what was typed is still there if it fails. */
export default page(
  form,
  { title: 'Login', forceTitle: true, isFrameless: true },
  () => html`
    <form class="login" @submit=${form.login} novalidate>
      <div class="loginName">
        <h1>Tavu</h1>
        <p>${say('Welcome to Tavu')}</p>
      </div>
      <div ?hidden=${loginSteps.isBusy()}>${fields()}</div>
      ${loginSteps.isBusy() ? html`<div>${loginSteps.view()}</div>` : nothing}
      <footer>
        <small id="loginVersion">Version ${current.platform.version}</small>
        <small class="copyright">${copyright()}</small>
        ${loginSteps.isBusy() ? nothing : refresh()}
      </footer>
    </form>`,
);
