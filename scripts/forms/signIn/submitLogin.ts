import { startup } from '#core/app/startup';
import type { LoginProblem } from '#core/user/problems';
import type { LoginFields } from '#core/user/signIn';
import { user } from '#core/user/user';
import { spinner } from '#core/view/dialogs/spinner';
import { cipher } from '#session/access/cipher';
import { loginSteps } from './loginSteps';

export interface LoginFormState {
  fields: LoginFields;
  problem?: LoginProblem;
}

export const emptyLoginFields = (): LoginFields => ({ username: '', password: '', vehicle: '', remember: false });

function findMissingField({ username, password }: LoginFields): LoginProblem | undefined {
  if (!username) return { field: 'username', text: 'You must enter a username.' };
  return password ? undefined : { field: 'password', text: 'You must enter a password.' };
}

/** The fields are read when the form is submitted, because a password manager may fill them in without an event. */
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

export function focusProblem(form: HTMLFormElement, problem?: LoginProblem): void {
  if (!problem) return;
  const field = problem.field && (form.elements.namedItem(problem.field) as HTMLInputElement | null);
  if (field) {
    field.focus({ preventScroll: true });
    field.select();
  }
  (field || form.querySelector('[role="alert"]'))?.scrollIntoView({ block: 'center' });
}

/** Adds a remembered password, which is never in the field. */
export function readLogin(state: LoginFormState, form: HTMLFormElement): LoginFields | undefined {
  const fields = readFields(form);
  const password = fields.password || cipher.dec(user.rememberedPassword(fields.username));
  const login = { ...fields, password };
  Object.assign(state, { fields, problem: findMissingField(login) });
  focusProblem(form, state.problem);
  return state.problem ? undefined : login;
}

/** The user can fill in the form while the app is still starting, and the databases aren't open yet. */
export const waitForStartup = (): Promise<void> => spinner.showDuring(() => startup.ready);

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
