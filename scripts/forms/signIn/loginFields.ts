import { signal } from '@preact/signals-core';
import { html, nothing, type TemplateResult } from 'lit';
import type { LoginProblem } from '#core/user/problems';
import { user } from '#core/user/user';
import { icon } from '#core/view/controls/icons';
import { language } from '#records/codes/language';
import { getSetting } from '#session/codes';
import type { LoginFormState } from './submitLogin';

const translate = language.translateLoginPage;
const isPasswordShown = signal(false);

interface LoginFormView extends LoginFormState {
  prefix: 'login' | 'wizard';
}

const problemText = (className: string, { text, textParameter = '' }: LoginProblem) => html`
  <p class=${className} role="alert">${icon('problem')}<span>${translate(text).replace('%1', () => textParameter)}</span></p>`;

function field({ prefix, problem }: LoginFormView, name: 'Username' | 'Password' | 'Vehicle', input: TemplateResult) {
  const hasProblem = problem?.field === name.toLowerCase();
  return html`
    <label class="field ${hasProblem ? 'wrong' : ''}" for="${prefix}${name}"><span>${translate(name)}</span>${input}</label>
    ${hasProblem ? problemText('error', problem) : nothing}`;
}

const usernameField = (form: LoginFormView) =>
  field(
    form,
    'Username',
    html`<input id="${form.prefix}Username" name="username" autocomplete="username" autocapitalize="none"
      autocorrect="off" spellcheck="false" .value=${form.fields.username}
      aria-invalid=${form.problem?.field === 'username'}>`,
  );

/**
 * The dots show that the device remembers the password. The field doesn't contain the password itself, because "Show
 * password" would reveal it.
 */
const passwordPlaceholder = (name: string) => (user.rememberedPassword(name) ? '••••••••' : '');

const passwordField = (form: LoginFormView) =>
  field(
    form,
    'Password',
    html`<input id="${form.prefix}Password" name="password" type=${isPasswordShown.value ? 'text' : 'password'}
      autocomplete="current-password" autocapitalize="none" autocorrect="off" spellcheck="false"
      placeholder=${passwordPlaceholder(form.fields.username)} .value=${form.fields.password}
      aria-invalid=${form.problem?.field === 'password'}>`,
  );

async function chooseVehicle({ currentTarget }: Event): Promise<void> {
  const button = currentTarget as HTMLButtonElement;
  const vehicleInput = button.form?.elements.namedItem('vehicle') as HTMLInputElement;
  const { globalLookup } = await import('#core/toolkit/lookup/globalLookup');
  const vehicle = await globalLookup.pick({
    kind: 'Vehicle',
    short: 'cnumber',
    line: 'cdesc',
    result: 'cnumber',
    sort: 'cnumber',
    extrasearch: ['cbranch', 'cshowbrch'],
  });
  if (vehicle?.value) vehicleInput.value = vehicle.value;
}

const vehicleField = (form: LoginFormView) => html`
  <div class="divLoginVehicle">
    ${field(
      form,
      'Vehicle',
      html`<input id="${form.prefix}Vehicle" name="vehicle" autocomplete="off"
        .value=${form.fields.vehicle} aria-invalid=${form.problem?.field === 'vehicle'}>`,
    )}
    <button type="button" class="quiet" aria-label=${translate('Lookup')} @click=${chooseVehicle}>${icon('search')}</button>
  </div>`;

export const credentialFields = (form: LoginFormView): TemplateResult =>
  html`${usernameField(form)}${passwordField(form)}`;

export const optionalVehicleField = (form: LoginFormView): TemplateResult | typeof nothing =>
  getSetting('VehicleLogin').check('Yes') ? vehicleField(form) : nothing;

export const rememberCheckbox = ({ prefix, fields }: LoginFormView): TemplateResult => html`
  <label class="tick">
    <input id="${prefix}Remember" name="remember" type="checkbox" .checked=${fields.remember}>
    <span>${translate('Remember details')}</span>
  </label>`;

function showPassword({ currentTarget }: Event): void {
  isPasswordShown.value = (currentTarget as HTMLInputElement).checked;
}

export const showPasswordCheckbox = (): TemplateResult => html`
  <label class="tick">
    <input id="loginShow" type="checkbox" .checked=${isPasswordShown.value} @change=${showPassword}>
    <span>${translate('Show password')}</span>
  </label>`;

export const generalProblem = (problem?: LoginProblem): TemplateResult | typeof nothing =>
  problem && !problem.field ? problemText('notice', problem) : nothing;

/** Call this when a page with these fields opens, because another user may have shown their password. */
export function hidePassword(): void {
  isPasswordShown.value = false;
}
