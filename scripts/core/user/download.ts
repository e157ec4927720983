import { sync } from '#core/sync/sync';
import type { Login } from '#core/sync/wire/request';
import { message } from '#core/view/dialogs/message';
import { storage } from '#device/storage';
import { language } from '#records/codes/language';
import { installation } from '#session/access/installation';
import { getBufferList } from '#session/codes';
import { config } from '#session/config';
import { current } from '#session/current';
import { checkLogin, isAccepted, normalizeUserName } from './credentials';
import { findAddressProblem, findLoginProblem, findSetupProblem, type LoginProblem } from './problems';

const say = language.translateLoginPage;

/** Whether the company's codes must come with the next login: they never have, or were asked for anew and did not come. */
export const needsCodes = (): boolean =>
  !installation.isSetUp() || !sync.hasReceivedCodes() || !getBufferList('Payemp').length;

/** Asked for where the installation doesn't say it. What was typed before may have been a slip, so it can be corrected. */
async function askCompany(): Promise<string> {
  const { buttonIndex, input1 } = await message.prompt(
    say('Please enter the company code that your office gave you.'),
    {
      title: say('Company Code'),
      field: current.companyCode,
      buttons: ['OK', say('Cancel')],
    },
  );
  return buttonIndex === 1 ? input1.trim() : '';
}

/** Until a download has been completed, the device remembers that its codes may lack something. */
async function download(login: Login): Promise<LoginProblem | undefined> {
  storage.set('codesSynced', 'NO');
  const { outcome, reason } = await sync.sendRequest({ ...sync.wrapper('Codes'), ...login, silent: true });
  if (outcome === 'done') return undefined;
  const problem = outcome === 'unanswered' ? await findSetupProblem() : undefined;
  return problem ?? { text: reason || 'The sync process has failed. Please try again.' };
}

/**
 * Receives all codes of the company: settings, menus, the names of those who may sign in. The office gives them to
 * its own people only, so it is asked first; with its yes, the device belongs to the company. Answers what is in the way.
 */
export async function receiveCodes(typed: Login, onAccepted?: () => void): Promise<LoginProblem | undefined> {
  // The app may have been started before there was a network.
  if (!config.companyCode) await config.load();
  const slip = findAddressProblem();
  if (slip) return slip;
  const company = installation.isSetUp() ? current.companyCode : config.companyCode || (await askCompany());
  if (!company) return { text: 'Without the company code this device cannot be set up.' };
  const login = { ...typed, username: normalizeUserName(typed.username) };
  Object.assign(current, { companyCode: company, loginUser: login.username });
  const verdict = await checkLogin(login.username, login.password);
  if (!isAccepted(verdict)) return findLoginProblem(verdict);
  onAccepted?.();
  if (!installation.isSetUp()) await installation.setUp(company);
  const hasCodes = getBufferList('Payemp').length > 0;
  if (verdict === 'known' && hasCodes) return undefined;
  const problem = await download(login);
  return hasCodes ? undefined : problem;
}
