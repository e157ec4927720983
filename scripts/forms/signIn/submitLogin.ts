import { startup } from '#core/app/startup';
import type { LoginProblem } from '#core/user/problems';
import type { LoginFields } from '#core/user/signIn';
import { user } from '#core/user/user';
import { spinner } from '#core/view/dialogs/spinner';
import { cipher } from '#session/access/cipher';
import { loginSteps } from './loginSteps';

/** What the user has entered to sign in, and the problem if this has failed. */
export interface LoginFormState {
  fields: LoginFields;
  problem?: LoginProblem;
}

export const emptyLoginFields = (): LoginFields => ({ username: '', password: '', vehicle: '', remember: false });

/** Returns a problem if the name or the password is missing. */
function findMissingField({ username, password }: LoginFields): LoginProblem | undefined {
  if (!username) return { field: 'username', text: 'You must enter a username.' };
  return password ? undefined : { field: 'password', text: 'You must enter a password.' };
}

/**
 * Reads the fields when the form is submitted, because a password manager may have filled them in without an event. A
 * field that isn't shown is empty.
 */
function readFields(form: HTMLFormElement): LoginFields {
  const data = new FormData(form);
  const textOf = (name: string) => String(data.get(name) ?? '');
  return {
    username: textOf('username').trim(),
    password: textOf('password'),
    vehicle: textOf('vehicle').trim(),
    remember: data.has('remember'),
  };
}

/**
 * Selects the field of the login form with the mistake, and scrolls to it, because it may not be visible on a small
 * screen. If the problem belongs to no field, scrolls to its text.
 */
export function focusProblem(form: HTMLFormElement, problem?: LoginProblem): void {
  if (!problem) return;
  const field = problem.field && (form.elements.namedItem(problem.field) as HTMLInputElement | null);
  if (field) {
    field.focus({ preventScroll: true });
    field.select();
  }
  (field || form.querySelector('[role="alert"]'))?.scrollIntoView({ block: 'center' });
}

/**
 * Returns the name and the password in the login form. If one of them is missing, shows an error and returns undefined.
 * A remembered password is added here. It is never in the field, because others could read it there.
 */
export function readLogin(state: LoginFormState, form: HTMLFormElement): LoginFields | undefined {
  const fields = readFields(form);
  const password = fields.password || cipher.dec(user.rememberedPassword(fields.username));
  const login = { ...fields, password };
  Object.assign(state, { fields, problem: findMissingField(login) });
  focusProblem(form, state.problem);
  return state.problem ? undefined : login;
}

/** Waits until the databases are open, because the user can fill in the form while the app is still starting. */
export const waitForStartup = (): Promise<void> => spinner.showDuring(() => startup.ready);

/**
 * Handles the submitted login form: reads the name and the password, and calls `login` with them. Returns whether this
 * was successful. If not, the page shows the problem that `login` has returned.
 */
export async function submitLogin(
  state: LoginFormState,
  submitEvent: Event,
  login: (fields: LoginFields) => Promise<LoginProblem | undefined>,
): Promise<boolean> {
  submitEvent.preventDefault();
  if (loginSteps.isBusy()) return false;
  const form = submitEvent.currentTarget as HTMLFormElement;
  const fields = readLogin(state, form);
  if (!fields) return false;
  await waitForStartup();
  // Another login may have begun in the meantime.
  if (loginSteps.isBusy()) return false;
  state.problem = await login(fields);
  focusProblem(form, state.problem);
  return !state.problem;
}
