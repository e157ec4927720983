import { sync } from '#core/sync/sync';
import type { Login } from '#core/sync/wire/request';
import { message } from '#core/view/dialogs/message';
import { storage } from '#device/storage';
import { language } from '#records/codes/language';
import { installation } from '#session/access/installation';
import { getBufferList } from '#session/codes';
import { config } from '#session/config';
import { current } from '#session/current';
import { checkLogin, isLoginAccepted, normalizeUserName } from './credentials';
import { findAddressProblem, findLoginProblem, findSetupProblem, type LoginProblem } from './problems';

const translateLoginPage = language.translateLoginPage;

/**
 * Whether the company's codes have to be downloaded before anybody can sign in. This is so on a new device, and if the
 * last download has failed.
 */
export const needsCodeDownload = (): boolean =>
  !installation.isSetUp() || !sync.hasReceivedCodes() || !getBufferList('Payemp').length;

/**
 * Asks the user for the company code, because the installation doesn't contain it. The field shows what was entered
 * before, so that the user can correct a mistake. Returns an empty text if they cancel.
 */
async function askForCompanyCode(): Promise<string> {
  const { buttonIndex, input1 } = await message.prompt(
    translateLoginPage('Please enter the company code that your office gave you.'),
    {
      title: translateLoginPage('Company Code'),
      field: current.companyCode,
      buttons: ['OK', translateLoginPage('Cancel')],
    },
  );
  return buttonIndex === 1 ? input1.trim() : '';
}

/** Downloads all codes. Until that is complete, the device notes that codes may be missing. Returns what went wrong. */
async function downloadCodes(login: Login): Promise<LoginProblem | undefined> {
  storage.set('codesSynced', 'NO');
  const { outcome, reason } = await sync.sendRequest({ ...sync.wrapper('Codes'), ...login, silent: true });
  if (outcome === 'done') return undefined;
  const setupProblem = outcome === 'unanswered' ? await findSetupProblem() : undefined;
  return setupProblem ?? { text: reason || 'The sync process has failed. Please try again.' };
}

/**
 * Sets up the device for a company: downloads its settings, its menus, and the names of its staff. The office only
 * gives them to its own staff, so it has to accept the login first. Then `onAccepted` is called, and the device belongs
 * to the company. Returns what has prevented it, if anything has.
 */
export async function downloadCompanyCodes(
  typedLogin: Login,
  onAccepted?: () => void,
): Promise<LoginProblem | undefined> {
  // If the app was started without a network, it couldn't load its configuration yet.
  if (!config.companyCode) await config.load();
  const addressProblem = findAddressProblem();
  if (addressProblem) return addressProblem;
  const company = installation.isSetUp() ? current.companyCode : config.companyCode || (await askForCompanyCode());
  if (!company) return { text: 'Without the company code this device cannot be set up.' };
  const login = { ...typedLogin, username: normalizeUserName(typedLogin.username) };
  Object.assign(current, { companyCode: company, loginUser: login.username });
  const verdict = await checkLogin(login.username, login.password);
  if (!isLoginAccepted(verdict)) return findLoginProblem(verdict);
  onAccepted?.();
  if (!installation.isSetUp()) await installation.setUp(company);
  // With older codes, the user can sign in even if the office can't be reached or the download fails.
  const hasOldCodes = getBufferList('Payemp').length > 0;
  if (verdict === 'known' && hasOldCodes) return undefined;
  const downloadProblem = await downloadCodes(login);
  return hasOldCodes ? undefined : downloadProblem;
}
