import '../styles/login.css';
import { html, nothing } from 'lit';
import { copyright } from '../scripts/core/session/chrome';
import { current } from '../scripts/core/session/current';
import { icon } from '../scripts/core/view/icons';
import { page } from '../scripts/core/view/page';
import { language } from '../scripts/database/records/language';
import { generalProblem, namePart, rememberPart, showPasswordPart, vehiclePart } from '../scripts/forms/loginFields';
import { loginForm as form, state } from '../scripts/forms/loginForm';
import { loginSteps } from '../scripts/forms/loginSteps';

const say = language.translateLoginPage;

const welcome = () => html`
  <p class="loginWelcome">${say('Your surveys, moves and inventories, with or without a network.')}</p>`;

const wizard = () => html`
  <button type="button" class="quiet wide" @click=${form.openWizard}>${say('Setup Wizard')}</button>`;

const fields = () => {
  const shown = { prefix: 'login', ...state } as const;
  return html`
    ${namePart(shown)}
    ${vehiclePart(shown)}
    <div class="loginTicks">${rememberPart(shown)}${showPasswordPart()}</div>
    ${generalProblem(state.problem)}
    <button class="wide" id="loginButton">${say('Login')}</button>
    ${state.isSetUp ? nothing : wizard()}`;
};

const refresh = () => html`
  <button type="button" class="quiet" id="btnLoginRefresh" aria-label=${say('Refresh Codes')} @click=${form.manageSelect}>
    ${icon('more')}
  </button>`;

/** The form stays in the page during the work: what was typed is still there if it fails. */
export default page(
  form,
  () => html`
    <form class="login" @submit=${form.login} novalidate>
      <div class="loginName">
        <h1>Tavu</h1>
        <p>${say('Welcome to Tavu')}</p>
        ${state.isSetUp ? nothing : welcome()}
      </div>
      <div ?hidden=${loginSteps.isBusy()}>${fields()}</div>
      ${loginSteps.isBusy() ? html`<div>${loginSteps.view()}</div>` : nothing}
      <footer>
        <small id="loginVersion">Version ${current.platform.version}</small>
        <small class="copyright">${copyright()}</small>
        ${state.isSetUp && !loginSteps.isBusy() ? refresh() : nothing}
      </footer>
    </form>`,
  { bare: true },
);
