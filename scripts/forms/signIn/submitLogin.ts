import { startup } from '#core/app/startup';
import type { LoginProblem } from '#core/user/problems';
import type { LoginFields } from '#core/user/signIn';
import { user } from '#core/user/user';
import { spinner } from '#core/view/dialogs/spinner';
import { cipher } from '#session/access/cipher';
import { loginSteps } from './loginSteps';

/** The entries of a form in which the user signs in, and why that has failed. */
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
 * Reads the fields when the form is sent, because a password manager may have filled them in without an event. A field
 * that isn't shown is empty.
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

/** Selects the field with the mistake, and scrolls to it. On a small screen, it may not be visible. */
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
 * Returns the name and the password in the form. If one is missing, shows that and returns undefined. If the device
 * remembers the password, it is added here. The field never contains it, because others could then read it.
 */
export function readLogin(state: LoginFormState, form: HTMLFormElement): LoginFields | undefined {
  const fields = readFields(form);
  const password = fields.password || cipher.dec(user.rememberedPassword(fields.username));
  const login = { ...fields, password };
  Object.assign(state, { fields, problem: findMissingField(login) });
  focusProblem(form, state.problem);
  return state.problem ? undefined : login;
}

/** The user can already fill in the form while the app is starting. Waits until the databases are open. */
export const waitForStartup = (): Promise<void> => spinner.showDuring(() => startup.ready);

/**
 * Reads the form that was sent and does the work, such as signing in. Returns whether it was successful. If not, the
 * page shows the problem.
 */
export async function submitLogin(
  state: LoginFormState,
  submitEvent: Event,
  work: (fields: LoginFields) => Promise<LoginProblem | undefined>,
): Promise<boolean> {
  submitEvent.preventDefault();
  if (loginSteps.isBusy()) return false;
  const form = submitEvent.currentTarget as HTMLFormElement;
  const fields = readLogin(state, form);
  if (!fields) return false;
  await waitForStartup();
  if (loginSteps.isBusy()) return false;
  state.problem = await work(fields);
  focusProblem(form, state.problem);
  return !state.problem;
}
