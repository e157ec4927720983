import { sync } from '#core/sync/sync';
import { parseReplyStatus } from '#core/sync/wire/replyStatus';
import { getFromServer } from '#core/sync/wire/send';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { pause } from '#device/timing';
import { cipher } from '#session/access/cipher';
import { getUser, setUser } from '#session/access/userData';

/** Whether somebody may sign in, and why or why not. */
export type LoginVerdict =
  /** The office has accepted the password. */
  | 'welcome'
  /** The office can't be reached, but the password is the one that it has accepted last. */
  | 'known'
  /** The office has replied that the name or the password is wrong. */
  | 'refused'
  /** The office can't be reached, and the password isn't the one that it has accepted last. */
  | 'unconfirmed'
  /** There is no network, and this user has never signed in on this device. */
  | 'firstLogin'
  /** There is no network, and the office has last accepted this user more than four days ago. */
  | 'longAway'
  /** There is a network, but the office can't be reached, and the device has no valid password of this user. */
  | 'officeDown'
  /** A web page has replied in place of the office, such as the login page of a hotel's Wi-Fi. */
  | 'webPage';

const MAX_ATTEMPTS = 17;
const PAUSE_BETWEEN_ATTEMPTS = 1000;
/**
 * How long to wait for the office's reply, in milliseconds. It is shorter for a user who can sign in without the
 * office.
 */
const TIMEOUTS = { knownUser: 5000, otherUser: 30_000 };

const officeDownTexts = ['No Response received from the web service', 'Unable to connect to the remote server'];

/** Returns a user name in capitals, so that "js" and "JS" are the same user. An e-mail address isn't changed. */
export const normalizeUserName = (typedName: string): string => {
  const name = typedName.trim();
  return name.includes('@') ? name : name.toUpperCase();
};

/**
 * Asks the office whether it accepts this name and password, and returns its reply. The office replies "LOCKED" while
 * somebody edits its list of staff. The request is then repeated, up to 17 times.
 */
async function requestValidation(username: string, password: string, timeout: number): Promise<string> {
  const request = sync.wrapper({ type: 'validateuser', username, password });
  for (let attempt = 1; ; attempt++) {
    const reply = await getFromServer(request, timeout);
    if (parseReplyStatus(reply).keyword !== 'LOCKED' || attempt === MAX_ATTEMPTS) return reply;
    await pause(PAUSE_BETWEEN_ATTEMPTS);
  }
}

/**
 * Returns whether the office has accepted or refused the password. Returns undefined if the reply doesn't say that, for
 * example because the office's database is down.
 */
function parseVerdict(reply: string): LoginVerdict | undefined {
  const { keyword } = parseReplyStatus(reply);
  if (!['TRUE', 'FALSE'].includes(keyword) || officeDownTexts.some((text) => reply.includes(text))) return undefined;
  return keyword === 'TRUE' ? 'welcome' : 'refused';
}

/**
 * Checks a password on the device, because the office can't be reached. The password that the office has accepted last
 * is valid for four days. If there is none, returns `unknownVerdict`, or "longAway" if it was only too old.
 */
function checkOnDevice(name: string, password: string, unknownVerdict: LoginVerdict): LoginVerdict {
  const storedPassword = getUser(name).password;
  if (!storedPassword) {
    const hasOldPassword = !!getUser(name, true).password;
    return unknownVerdict === 'firstLogin' && hasOldPassword ? 'longAway' : unknownVerdict;
  }
  return password && cipher.dec(storedPassword) === password ? 'known' : 'unconfirmed';
}

/**
 * Deletes the stored password, because the office no longer accepts it. Otherwise, the user could still sign in with it
 * by switching the network off.
 */
function deleteStoredPassword(name: string): LoginVerdict {
  setUser(name, { password: '' });
  return 'refused';
}

/** Checks a name and a password. The office decides. If it can't be reached, the device does. */
export async function checkLogin(name: string, password: string): Promise<LoginVerdict> {
  if (isOffline()) return checkOnDevice(name, password, 'firstLogin');
  const isKnownUser = checkOnDevice(name, password, 'officeDown') === 'known';
  const timeout = isKnownUser ? TIMEOUTS.knownUser : TIMEOUTS.otherUser;
  const reply = await requestValidation(name, password, timeout).catch(() => '');
  const officeVerdict = parseVerdict(reply);
  if (officeVerdict === 'refused' && isKnownUser) return deleteStoredPassword(name);
  const isWebPage = reply.trimStart().startsWith('<');
  return officeVerdict ?? checkOnDevice(name, password, isWebPage ? 'webPage' : 'officeDown');
}

/** Whether the user may sign in. */
export const isLoginAccepted = (verdict: LoginVerdict): boolean => verdict === 'welcome' || verdict === 'known';
