import { sync } from '#core/sync/sync';
import { parseReplyStatus } from '#core/sync/wire/replyStatus';
import { getFromOffice } from '#core/sync/wire/send';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { pause } from '#device/timing';
import { cipher } from '#session/access/cipher';
import { getUser, setUser } from '#session/access/userData';

/** What came of the question whether somebody may work on this device. */
export type LoginVerdict =
  /** The office said yes. */
  | 'welcome'
  /** The office can't be asked, and the password is the one that it accepted last. */
  | 'known'
  /** Wrong name or password, says the office. */
  | 'refused'
  /** The office can't be asked, and has accepted another password. */
  | 'unconfirmed'
  /** The office can't be asked, and has never said yes on this device. */
  | 'firstLogin'
  /** It has, but too long ago. */
  | 'longAway'
  /** The same, although there is a network. */
  | 'officeDown'
  /** A web page answers in place of the office, such as the login page of a hotel's network. */
  | 'webPage';

const ATTEMPTS = 17;
const PAUSE = 1000;
/** Who can work without the office need not wait for it as long as the others. */
const PATIENCE = { known: 5000, others: 30_000 };

const downTexts = ['No Response received from the web service', 'Unable to connect to the remote server'];

/** One user has one name, however he types it; an e-mail address keeps its case. */
export const normalizeUserName = (typed: string): string => {
  const name = typed.trim();
  return name.includes('@') ? name : name.toUpperCase();
};

/** The office's own words. It is "locked" for as long as somebody works on its staff list. */
async function askOffice(username: string, password: string, patience: number): Promise<string> {
  const request = sync.wrapper({ type: 'validateuser', username, password });
  for (let attempt = 1; ; attempt++) {
    const reply = await getFromOffice(request, patience);
    if (parseReplyStatus(reply).keyword !== 'LOCKED' || attempt === ATTEMPTS) return reply;
    await pause(PAUSE);
  }
}

/** Nothing when the office has said neither yes nor no: its database may be down, or its staff list still locked. */
function read(reply: string): LoginVerdict | undefined {
  const { keyword } = parseReplyStatus(reply);
  if (!['TRUE', 'FALSE'].includes(keyword) || downTexts.some((text) => reply.includes(text))) return undefined;
  return keyword === 'TRUE' ? 'welcome' : 'refused';
}

/** The password that the office accepted last opens the app as long as the office can't be asked. */
function askDevice(name: string, password: string, stranger: LoginVerdict): LoginVerdict {
  const stored = getUser(name).password;
  if (!stored) return stranger === 'firstLogin' && getUser(name, true).password ? 'longAway' : stranger;
  return password && cipher.dec(stored) === password ? 'known' : 'unconfirmed';
}

/** What the office refuses must not open this device either, once the network is off. */
function forget(name: string): LoginVerdict {
  setUser(name, { password: '' });
  return 'refused';
}

export async function checkLogin(name: string, password: string): Promise<LoginVerdict> {
  if (isOffline()) return askDevice(name, password, 'firstLogin');
  const isKnown = askDevice(name, password, 'officeDown') === 'known';
  const reply = await askOffice(name, password, isKnown ? PATIENCE.known : PATIENCE.others).catch(() => '');
  const verdict = read(reply);
  if (verdict === 'refused' && isKnown) return forget(name);
  return verdict ?? askDevice(name, password, reply.trimStart().startsWith('<') ? 'webPage' : 'officeDown');
}

export const isAccepted = (verdict: LoginVerdict): boolean => verdict === 'welcome' || verdict === 'known';
