import { network } from '../../device/network';
import { storage } from '../../device/storage';
import { getBufferList } from '../session/codes';
import { config } from '../session/config';
import { current } from '../session/current';
import { installation } from '../session/installation';
import { hasCodesSynced } from '../session/login';
import type { Login } from '../sync/request';
import { sync } from '../sync/sync';
import { syncWorker } from '../sync/timers';
import { message } from '../view/message';
import { checkLogin, isAccepted, userName } from './credentials';
import { type LoginProblem, problemOf } from './signIn';

/** Whether this device must receive the company's codes before anybody can work with it. */
export const needsCodes = (): boolean =>
  !installation.isSetUp() || !hasCodesSynced() || !getBufferList('Payemp').length;

async function askCompany(): Promise<string> {
  const { buttonIndex, input1 } = await message.prompt('Please enter the company code that your office gave you.', {
    title: 'Company Code',
  });
  return buttonIndex === 1 ? input1.trim() : '';
}

/** Tells the device to which company it belongs, which every request must say; answers whether it knows now. */
async function setUpInstallation(): Promise<boolean> {
  if (installation.isSetUp()) return true;
  // The app may have been started before there was a network.
  if (!config.companyCode) await config.load();
  const company = config.companyCode || (await askCompany());
  if (company) await installation.setUp(company);
  return !!company;
}

/** Until a download has been completed, the device remembers that its codes may lack something. */
async function download(login: Login): Promise<boolean> {
  storage.set('codesSynced', 'NO');
  const isDone = await sync.get({ ...sync.wrapper('Codes'), ...login, silent: true });
  if (isDone) storage.remove('codesSynced');
  return isDone;
}

/**
 * Receives all codes of the company: settings, menus, the names of those who may sign in. The office gives them to
 * its own people only, so it is asked first. Answers what is in the way, if anything.
 */
export async function receiveCodes(typed: Login, onAccepted?: () => void): Promise<LoginProblem | undefined> {
  if (!(await setUpInstallation())) return { text: 'Without the company code this device cannot be set up.' };
  const login = { ...typed, username: userName(typed.username) };
  current.loginUser = login.username;
  const verdict = await checkLogin(login.username, login.password);
  if (!isAccepted(verdict)) return problemOf(verdict, login.username);
  onAccepted?.();
  const hasCodes = getBufferList('Payemp').length > 0;
  if (verdict === 'known' && hasCodes) return undefined;
  return (await download(login)) || hasCodes ? undefined : { text: 'The sync process has failed. Please try again.' };
}

/** Who already has work on the device need not watch a slow network: the rest comes while he works. */
const PATIENCE = { first: 120_000, later: 15_000 };

const after = (time: number): Promise<false> => new Promise((resolve) => setTimeout(resolve, time, false));

/** Receives the user's jobs of these days. Answers whether that was done in good time. */
export async function receiveJobs(): Promise<boolean> {
  if (!network.state.value.connected) return false;
  await sync.setManualSync(true);
  const run = sync.get(sync.wrapper({ type: 'BackgroundSync', silent: true }));
  // From now on the engine looks for messages by itself, as often as the office wants.
  void syncWorker('ChatSync', 'now');
  return Promise.race([run, after(current.jobCount ? PATIENCE.later : PATIENCE.first)]);
}
