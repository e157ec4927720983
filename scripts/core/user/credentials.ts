import { sync } from '#core/sync/sync';
import { parseReplyStatus } from '#core/sync/wire/replyStatus';
import { getFromServer } from '#core/sync/wire/send';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { pause } from '#device/timing';
import { cipher } from '#session/access/cipher';
import { getUser, setUser } from '#session/access/userData';

/*
 * "welcome" and "refused" are the server's answers. If the server doesn't answer, the device compares the password with
 * the one that the server has last accepted. The stored password expires 4 days after the last contact with the server.
 *
 * | The last accepted password is …                 | the same | another one   | missing      | expired      |
 * | ----------------------------------------------- | -------- | ------------- | ------------ | ------------ |
 * | There is no network                             | "known"  | "unconfirmed" | "firstLogin" | "longAway"   |
 * | The server or its database can't be reached     | "known"  | "unconfirmed" | "officeDown" | "officeDown" |
 * | A web page has replied, such as a Wi-Fi's login | "known"  | "unconfirmed" | "webPage"    | "webPage"    |
 */

/** The names are also written into the log. */
export type LoginVerdict =
  'welcome' | 'known' | 'refused' | 'unconfirmed' | 'firstLogin' | 'longAway' | 'officeDown' | 'webPage';

const MAX_ATTEMPTS = 17;
const PAUSE_BETWEEN_ATTEMPTS = 1000;
/** Users whose password the device can check by itself don't need the server, so they don't wait for long. */
const TIMEOUTS = { knownUser: 5000, otherUser: 30_000 };

/** The web service replies with these texts if it can't reach its database. */
const databaseDownTexts = ['No Response received from the web service', 'Unable to connect to the remote server'];

/** "js" and "JS" are the same user. */
export const normalizeUserName = (typedName: string): string => {
  const name = typedName.trim();
  return name.includes('@') ? name : name.toUpperCase();
};

/** The server replies "LOCKED" while somebody in the office edits the list of staff. */
async function requestValidation(username: string, password: string, timeout: number): Promise<string> {
  const request = sync.wrapper({ type: 'validateuser', username, password });
  for (let attempt = 1; ; attempt++) {
    const reply = await getFromServer(request, timeout);
    const isLocked = parseReplyStatus(reply).keyword === 'LOCKED';
    if (!isLocked || attempt === MAX_ATTEMPTS) return reply;
    await pause(PAUSE_BETWEEN_ATTEMPTS);
  }
}

/** Returns undefined if the server hasn't decided, for example because its database is down. */
function parseVerdict(reply: string): LoginVerdict | undefined {
  const { keyword } = parseReplyStatus(reply);
  const isDatabaseDown = databaseDownTexts.some((text) => reply.includes(text));
  if (!['TRUE', 'FALSE'].includes(keyword) || isDatabaseDown) return undefined;
  return keyword === 'TRUE' ? 'welcome' : 'refused';
}

function checkOnDevice(name: string, password: string, verdictWithoutPassword: LoginVerdict): LoginVerdict {
  const validPassword = getUser(name).password;
  if (!validPassword) {
    const hasExpiredPassword = !!getUser(name, true).password;
    return verdictWithoutPassword === 'firstLogin' && hasExpiredPassword ? 'longAway' : verdictWithoutPassword;
  }
  return password && cipher.dec(validPassword) === password ? 'known' : 'unconfirmed';
}

/** With the stored password, the user could still sign in by switching the network off. */
function deleteStoredPassword(name: string): LoginVerdict {
  setUser(name, { password: '' });
  return 'refused';
}

/** If the server refuses a password that is stored on the device, the stored password is deleted. */
export async function checkLogin(name: string, password: string): Promise<LoginVerdict> {
  if (isOffline()) return checkOnDevice(name, password, 'firstLogin');
  const canSignInOffline = checkOnDevice(name, password, 'officeDown') === 'known';
  const timeout = canSignInOffline ? TIMEOUTS.knownUser : TIMEOUTS.otherUser;
  const reply = await requestValidation(name, password, timeout).catch(() => '');
  const serverVerdict = parseVerdict(reply);
  if (serverVerdict === 'refused' && canSignInOffline) return deleteStoredPassword(name);
  const isWebPage = reply.trimStart().startsWith('<');
  return serverVerdict ?? checkOnDevice(name, password, isWebPage ? 'webPage' : 'officeDown');
}

export const isLoginAccepted = (verdict: LoginVerdict): boolean => verdict === 'welcome' || verdict === 'known';
