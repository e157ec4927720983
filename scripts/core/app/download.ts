import { language } from '../../database/records/language';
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
import { isOffline } from '../view/networkCheck';
import { checkLogin, isAccepted, userName } from './credentials';
import { inGoodTime } from './patience';
import { type LoginProblem, problemOf } from './problems';

const say = language.translateLoginPage;

/** Whether this device must receive the company's codes before anybody can work with it. */
export const needsCodes = (): boolean =>
  !installation.isSetUp() || !hasCodesSynced() || !getBufferList('Payemp').length;

/** Asked for where the installation doesn't say it. What was typed before may have been a slip, so it can be corrected. */
async function askCompany(): Promise<string> {
  const { buttonIndex, input1 } = await message.prompt(
    say('Please enter the company code that your office gave you.'),
    {
      title: say('Company Code'),
      field: current.companyCode,
    },
  );
  return buttonIndex === 1 ? input1.trim() : '';
}

/** The company that this device belongs to, which every request must name. */
async function findCompany(): Promise<string> {
  if (installation.isSetUp()) return current.companyCode;
  // The app may have been started before there was a network.
  if (!config.companyCode) await config.load();
  return config.companyCode || askCompany();
}

/** Until a download has been completed, the device remembers that its codes may lack something. */
async function download(login: Login): Promise<boolean> {
  storage.set('codesSynced', 'NO');
  const isDone = await sync.get({ ...sync.wrapper('Codes'), ...login, silent: true });
  if (isDone) storage.remove('codesSynced');
  return isDone;
}

/** The engine knows why it failed; a refusal in the office's own words says nothing to the user. */
function downloadProblem(): LoginProblem {
  const reason = sync.getErrorMessage();
  return { text: reason && !reason.startsWith('FALSE') ? reason : 'The sync process has failed. Please try again.' };
}

/**
 * Receives all codes of the company: settings, menus, the names of those who may sign in. The office gives them to
 * its own people only, so it is asked first; with its yes, the device belongs to the company. Answers what is in the way.
 */
export async function receiveCodes(typed: Login, onAccepted?: () => void): Promise<LoginProblem | undefined> {
  const company = await findCompany();
  if (!company) return { text: 'Without the company code this device cannot be set up.' };
  const login = { ...typed, username: userName(typed.username) };
  Object.assign(current, { companyCode: company, loginUser: login.username });
  const verdict = await checkLogin(login.username, login.password);
  if (!isAccepted(verdict)) return problemOf(verdict, login.username);
  onAccepted?.();
  if (!installation.isSetUp()) await installation.setUp(company);
  const hasCodes = getBufferList('Payemp').length > 0;
  if (verdict === 'known' && hasCodes) return undefined;
  return (await download(login)) || hasCodes ? undefined : downloadProblem();
}

/** Who already has work on the device need not watch a slow network: the rest comes while he works. */
const PATIENCE = { first: 120_000, later: 10_000 };

/** Receives the user's jobs of these days. Answers whether that was done in good time. */
export async function receiveJobs(): Promise<boolean> {
  if (isOffline()) return false;
  await sync.setManualSync(true);
  const run = sync.get(sync.wrapper({ type: 'BackgroundSync', silent: true }));
  // From now on the engine looks for messages by itself, as often as the office wants.
  void syncWorker('ChatSync', 'now');
  return inGoodTime(run, current.jobCount ? PATIENCE.later : PATIENCE.first);
}
