import { startup } from '#core/app/startup';
import type { LoginProblem } from '#core/user/problems';
import type { LoginFields } from '#core/user/signIn';
import { user } from '#core/user/user';
import { spinner } from '#core/view/dialogs/spinner';
import { cipher } from '#session/access/cipher';
import { loginSteps } from './loginSteps';

/** What somebody types to get into the app, and what is in the way. */
export interface LoginFormState {
  fields: LoginFields;
  problem?: LoginProblem;
}

export const emptyLoginFields = (): LoginFields => ({ username: '', password: '', vehicle: '', remember: false });

/** What the user has left out. */
function findGap({ username, password }: LoginFields): LoginProblem | undefined {
  if (!username) return { field: 'username', text: 'You must enter a username.' };
  return password ? undefined : { field: 'password', text: 'You must enter a password.' };
}

/** Read when the form is sent: who keeps passwords fills fields without a word. A field that is not asked for is empty. */
function readFields(form: HTMLFormElement): LoginFields {
  const data = new FormData(form);
  const text = (name: string) => String(data.get(name) ?? '');
  return {
    username: text('username').trim(),
    password: text('password'),
    vehicle: text('vehicle').trim(),
    remember: data.has('remember'),
  };
}

/** Leads to what must be corrected, which may be out of sight on a small screen. */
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
 * Takes what stands in the form, if it is enough to ask the office; else the page says what is missing. The password
 * that the device keeps for its user is added here: it never stands in the field, where others could read it.
 */
export function readLogin(entry: LoginFormState, form: HTMLFormElement): LoginFields | undefined {
  const fields = readFields(form);
  const password = fields.password || cipher.dec(user.rememberedPassword(fields.username));
  const login = { ...fields, password };
  Object.assign(entry, { fields, problem: findGap(login) });
  focusProblem(form, entry.problem);
  return entry.problem ? undefined : login;
}

/** The form can be filled in while the app still starts. */
export const waitForStartup = (): Promise<void> => spinner.showDuring(() => startup.ready);

/** Does this work with what was typed. Answers whether it is done; else the page says what is in the way. */
export async function submitLogin(
  entry: LoginFormState,
  submit: Event,
  work: (fields: LoginFields) => Promise<LoginProblem | undefined>,
): Promise<boolean> {
  submit.preventDefault();
  if (loginSteps.isBusy()) return false;
  const form = submit.currentTarget as HTMLFormElement;
  const fields = readLogin(entry, form);
  if (!fields) return false;
  await waitForStartup();
  if (loginSteps.isBusy()) return false;
  entry.problem = await work(fields);
  focusProblem(form, entry.problem);
  return !entry.problem;
}
