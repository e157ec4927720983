import { sync } from '#core/sync/sync';
import { parseReplyStatus } from '#core/sync/wire/replyStatus';
import { getFromServer } from '#core/sync/wire/send';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { pause } from '#device/timing';
import { cipher } from '#session/access/cipher';
import { getUser, setUser } from '#session/access/userData';

/** Whether somebody may sign in, and why or why not. These names are also written into the log. */
export type LoginVerdict =
  /** The server has accepted the password. */
  | 'welcome'
  /** The server can't be reached, but it has last accepted the same password. */
  | 'known'
  /** The server has replied that the name or the password is wrong. */
  | 'refused'
  /** The server can't be reached, and it has last accepted another password. */
  | 'unconfirmed'
  /** There is no network, and this user has never signed in on this device. */
  | 'firstLogin'
  /** There is no network, and the server has last accepted this user more than four days ago. */
  | 'longAway'
  /** There is a network, but the server can't be reached, and the device has no valid password of this user. */
  | 'officeDown'
  /** A web page has replied instead of the server, such as the login page of a hotel's Wi-Fi. */
  | 'webPage';

const MAX_ATTEMPTS = 17;
const PAUSE_BETWEEN_ATTEMPTS = 1000;
/**
 * How long to wait for the server's reply to a login, in milliseconds. The time is shorter for users whose password the
 * device can check by itself, because they can sign in without the server.
 */
const TIMEOUTS = { knownUser: 5000, otherUser: 30_000 };

/** The web service replies with these texts if it can't reach its database. */
const databaseDownTexts = ['No Response received from the web service', 'Unable to connect to the remote server'];

/** Returns a user name in capitals, so that "js" and "JS" are the same user. An e-mail address isn't changed. */
export const normalizeUserName = (typedName: string): string => {
  const name = typedName.trim();
  return name.includes('@') ? name : name.toUpperCase();
};

/**
 * Asks the server whether it accepts this name and password, and returns the text of the reply. The server replies
 * "LOCKED" while somebody in the office edits the list of staff. The request is then repeated after a second, up to 17
 * times.
 */
async function requestValidation(username: string, password: string, timeout: number): Promise<string> {
  const request = sync.wrapper({ type: 'validateuser', username, password });
  for (let attempt = 1; ; attempt++) {
    const reply = await getFromServer(request, timeout);
    const isLocked = parseReplyStatus(reply).keyword === 'LOCKED';
    if (!isLocked || attempt === MAX_ATTEMPTS) return reply;
    await pause(PAUSE_BETWEEN_ATTEMPTS);
  }
}

/**
 * Returns whether the server has accepted or refused the password. Returns undefined if the reply doesn't say that, for
 * example because the server's database is down.
 */
function parseVerdict(reply: string): LoginVerdict | undefined {
  const { keyword } = parseReplyStatus(reply);
  const isDatabaseDown = databaseDownTexts.some((text) => reply.includes(text));
  if (!['TRUE', 'FALSE'].includes(keyword) || isDatabaseDown) return undefined;
  return keyword === 'TRUE' ? 'welcome' : 'refused';
}

/**
 * Checks a password on the device, because the server can't be reached. The device stores the password that the server
 * has last accepted, and can use it for four days. If there is no valid password, returns `verdictWithoutPassword`. But
 * if there is no network and the stored password is more than four days old, returns "longAway".
 */
function checkOnDevice(name: string, password: string, verdictWithoutPassword: LoginVerdict): LoginVerdict {
  const validPassword = getUser(name).password; // encrypted
  if (!validPassword) {
    // The second argument of `getUser` also allows data that is too old.
    const hasExpiredPassword = !!getUser(name, true).password;
    return verdictWithoutPassword === 'firstLogin' && hasExpiredPassword ? 'longAway' : verdictWithoutPassword;
  }
  return password && cipher.dec(validPassword) === password ? 'known' : 'unconfirmed';
}

/**
 * Deletes the stored password, because the server no longer accepts it. Otherwise, the user could still sign in with it
 * by switching the network off.
 */
function deleteStoredPassword(name: string): LoginVerdict {
  setUser(name, { password: '' });
  return 'refused';
}

/** Checks a name and a password. The server decides. If it can't be reached, the device does. */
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

/** Whether the user may sign in. */
export const isLoginAccepted = (verdict: LoginVerdict): boolean => verdict === 'welcome' || verdict === 'known';
