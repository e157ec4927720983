import { signal } from '@preact/signals-core';
import { html, nothing, type TemplateResult } from 'lit';
import { getBufferList, getSetting } from '../core/session/codes';
import type { LoginProblem } from '../core/user/problems';
import type { LoginFields } from '../core/user/signIn';
import { icon } from '../core/view/icons';
import { language } from '../database/records/language';

const say = language.translateLoginPage;
const isPasswordShown = signal(false);

/** The pages that sign people in name their fields alike, each behind its own prefix. */
type Prefix = 'login' | 'wizard';

interface Shown {
  prefix: Prefix;
  fields: LoginFields;
  problem?: LoginProblem;
}

const problemText = (look: string, { text, name = '' }: LoginProblem) => html`
  <p class=${look} role="alert">${icon('problem')}<span>${say(text).replace('%1', () => name)}</span></p>`;

/** The keyboard must not correct a name, and whoever keeps passwords must know which is which. */
function field({ prefix, problem }: Shown, name: 'Username' | 'Password' | 'Vehicle', input: TemplateResult) {
  const isWrong = problem?.field === name.toLowerCase();
  return html`
    <label class="field ${isWrong ? 'wrong' : ''}" for="${prefix}${name}"><span>${say(name)}</span>${input}</label>
    ${isWrong ? problemText('error', problem) : nothing}`;
}

const usernameField = (shown: Shown) =>
  field(
    shown,
    'Username',
    html`<input id="${shown.prefix}Username" name="username" autocomplete="username" autocapitalize="none"
      autocorrect="off" spellcheck="false" .value=${shown.fields.username}
      aria-invalid=${shown.problem?.field === 'username'}>`,
  );

const passwordField = (shown: Shown) =>
  field(
    shown,
    'Password',
    html`<input id="${shown.prefix}Password" name="password" type=${isPasswordShown.value ? 'text' : 'password'}
      autocomplete="current-password" autocapitalize="none" autocorrect="off" spellcheck="false"
      .value=${shown.fields.password} aria-invalid=${shown.problem?.field === 'password'}>`,
  );

/** Asked for where the office wants to know who drives what; the company's vehicles are offered. */
const vehicleField = (shown: Shown) => html`
  <div class="divLoginVehicle">
    ${field(
      shown,
      'Vehicle',
      html`<input id="${shown.prefix}Vehicle" name="vehicle" list="${shown.prefix}Vehicles" autocomplete="off"
        .value=${shown.fields.vehicle} aria-invalid=${shown.problem?.field === 'vehicle'}>`,
    )}
    <datalist id="${shown.prefix}Vehicles">
      ${getBufferList('Vehicle').map(({ cnumber, cdesc }) => html`<option value=${cnumber}>${cdesc}</option>`)}
    </datalist>
  </div>`;

export const namePart = (shown: Shown): TemplateResult => html`${usernameField(shown)}${passwordField(shown)}`;

export const vehiclePart = (shown: Shown): TemplateResult | typeof nothing =>
  getSetting('VehicleLogin').check('Yes') ? vehicleField(shown) : nothing;

export const rememberPart = ({ prefix, fields }: Shown): TemplateResult => html`
  <label class="tick">
    <input id="${prefix}Remember" name="remember" type="checkbox" .checked=${fields.remember}>
    <span>${say('Remember details')}</span>
  </label>`;

/** The password that the device has filled in by itself. */
let keptPassword = '';

/** Nobody reads on the screen what the device has kept for another: only what was typed can be shown. */
function showPassword({ currentTarget }: Event): void {
  const box = currentTarget as HTMLInputElement;
  const input = box.form?.elements.namedItem('password') as HTMLInputElement;
  if (box.checked && input.value === keptPassword) input.value = '';
  isPasswordShown.value = box.checked;
}

export const showPasswordPart = (): TemplateResult => html`
  <label class="tick">
    <input id="loginShow" type="checkbox" .checked=${isPasswordShown.value} @change=${showPassword}>
    <span>${say('Show password')}</span>
  </label>`;

/** What is wrong with the device, the network or the office stands by the button that the user has pressed. */
export const generalProblem = (problem?: LoginProblem): TemplateResult | typeof nothing =>
  problem && !problem.field ? problemText('notice', problem) : nothing;

/** Leads to what must be corrected, which may be out of sight on a small screen. */
export function showProblem(form: HTMLFormElement, problem?: LoginProblem): void {
  if (!problem) return;
  const field = problem.field && (form.elements.namedItem(problem.field) as HTMLInputElement | null);
  if (field) {
    field.focus({ preventScroll: true });
    field.select();
  }
  (field || form.querySelector('[role="alert"]'))?.scrollIntoView({ block: 'center' });
}

/** At each visit: what the last one typed is hidden, and what the device fills in stays so. */
export function hidePassword(kept: string): void {
  keptPassword = kept;
  isPasswordShown.value = false;
}

export const noFields = (): LoginFields => ({ username: '', password: '', vehicle: '', remember: false });

/** What the user has left out. */
export function findGap({ username, password }: LoginFields): LoginProblem | undefined {
  if (!username) return { field: 'username', text: 'You must enter a username.' };
  return password ? undefined : { field: 'password', text: 'You must enter a password.' };
}

/** Read when the form is sent: who keeps passwords fills fields without a word. A field that is not asked for is empty. */
export function readFields(form: HTMLFormElement): LoginFields {
  const data = new FormData(form);
  const text = (name: string) => String(data.get(name) ?? '');
  return {
    username: text('username').trim(),
    password: text('password'),
    vehicle: text('vehicle').trim(),
    remember: data.has('remember'),
  };
}
