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

const hasStaff = (): boolean => getBufferList('Payemp').length > 0;

export function needsReferenceData(): boolean {
  return !installation.isSetUp() || !sync.hasReceivedCodes() || !hasStaff();
}

/** The field shows the code that was entered before, so that the user can correct a mistake. */
async function askForCompanyCode(): Promise<string> {
  const { buttonIndex, input1 } = await message.prompt(
    translateLoginPage('Please enter the company code that your office gave you.'),
    {
      title: translateLoginPage('Company Code'),
      field: current.companyCode,
      buttons: ['OK', translateLoginPage('Cancel')],
    },
  );
  const isConfirmed = buttonIndex === 1; // the first button is "OK"
  return isConfirmed ? input1.trim() : '';
}

async function downloadReferenceData(login: Login): Promise<LoginProblem | undefined> {
  // `sendRequest` removes this key when the download is complete. Until then, some reference data may be missing.
  storage.set('codesSynced', 'NO');
  const { outcome, reason } = await sync.sendRequest({ ...sync.wrapper('Codes'), ...login, silent: true });
  if (outcome === 'done') return undefined;
  const setupProblem = outcome === 'unanswered' ? await findSetupProblem() : undefined;
  return setupProblem ?? { text: reason || 'The sync process has failed. Please try again.' };
}

/**
 * The server only sends a company's reference data to its own staff, so it has to accept the login first. Then
 * `onAccepted` is called, and the device belongs to the company.
 */
export async function setUpDeviceForCompany(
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
  // With an older list of staff, the user can sign in even if the server can't be reached or the download fails.
  const hadStaff = hasStaff();
  const isServerUnreachable = verdict === 'known';
  if (isServerUnreachable && hadStaff) return undefined;
  const downloadProblem = await downloadReferenceData(login);
  return hadStaff ? undefined : downloadProblem;
}
