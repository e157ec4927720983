import { signal } from '@preact/signals-core';
import { html, nothing, type TemplateResult } from 'lit';
import type { LoginProblem } from '#core/user/problems';
import { user } from '#core/user/user';
import { icon } from '#core/view/controls/icons';
import { language } from '#records/codes/language';
import { getSetting } from '#session/codes';
import type { LoginFormState } from './submitLogin';

const say = language.translateLoginPage;
const isPasswordShown = signal(false);

/** The pages that sign people in name their fields alike, each behind its own prefix. */
interface Shown extends LoginFormState {
  prefix: 'login' | 'wizard';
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

/** Stands for the password that need not be typed: whatever somebody types beside it, there is nothing to be read. */
const dots = (name: string) => (user.rememberedPassword(name) ? '••••••••' : '');

const passwordField = (shown: Shown) =>
  field(
    shown,
    'Password',
    html`<input id="${shown.prefix}Password" name="password" type=${isPasswordShown.value ? 'text' : 'password'}
      autocomplete="current-password" autocapitalize="none" autocorrect="off" spellcheck="false"
      placeholder=${dots(shown.fields.username)} .value=${shown.fields.password}
      aria-invalid=${shown.problem?.field === 'password'}>`,
  );

/** These fields are read when the form is sent, so the choice goes where typing would. */
async function lookup({ currentTarget }: Event): Promise<void> {
  const input = (currentTarget as HTMLButtonElement).form?.elements.namedItem('vehicle') as HTMLInputElement;
  const { globalLookup } = await import('#core/toolkit/lookup/globalLookup');
  const vehicle = await globalLookup.pick({
    kind: 'Vehicle',
    short: 'cnumber',
    line: 'cdesc',
    result: 'cnumber',
    sort: 'cnumber',
    extrasearch: ['cbranch', 'cshowbrch'],
  });
  if (vehicle?.value) input.value = vehicle.value;
}

/** Asked for where the office wants to know who drives what; the company's vehicles are offered. */
const vehicleField = (shown: Shown) => html`
  <div class="divLoginVehicle">
    ${field(
      shown,
      'Vehicle',
      html`<input id="${shown.prefix}Vehicle" name="vehicle" autocomplete="off"
        .value=${shown.fields.vehicle} aria-invalid=${shown.problem?.field === 'vehicle'}>`,
    )}
    <button type="button" class="quiet" aria-label=${say('Lookup')} @click=${lookup}>${icon('search')}</button>
  </div>`;

export const credentialFields = (shown: Shown): TemplateResult => html`${usernameField(shown)}${passwordField(shown)}`;

export const optionalVehicleField = (shown: Shown): TemplateResult | typeof nothing =>
  getSetting('VehicleLogin').check('Yes') ? vehicleField(shown) : nothing;

export const rememberCheckbox = ({ prefix, fields }: Shown): TemplateResult => html`
  <label class="tick">
    <input id="${prefix}Remember" name="remember" type="checkbox" .checked=${fields.remember}>
    <span>${say('Remember details')}</span>
  </label>`;

function showPassword({ currentTarget }: Event): void {
  isPasswordShown.value = (currentTarget as HTMLInputElement).checked;
}

export const showPasswordCheckbox = (): TemplateResult => html`
  <label class="tick">
    <input id="loginShow" type="checkbox" .checked=${isPasswordShown.value} @change=${showPassword}>
    <span>${say('Show password')}</span>
  </label>`;

/** What is wrong with the device, the network or the office stands by the button that the user has pressed. */
export const generalProblem = (problem?: LoginProblem): TemplateResult | typeof nothing =>
  problem && !problem.field ? problemText('notice', problem) : nothing;

/** At each visit: what the last one typed is hidden. */
export function hidePassword(): void {
  isPasswordShown.value = false;
}
