import { network } from '../../device/network';
import { cipher } from '../session/cipher';
import { sync } from '../sync/sync';
import { getUser } from '../sync/userData';
import { web } from '../sync/web';

/** What came of the question whether somebody may work on this device. */
export type Verdict =
  /** The office said yes. */
  | 'welcome'
  /** The office can't be asked, and the password is the one that it accepted last. */
  | 'known'
  /** Wrong name or password. */
  | 'refused'
  /** The office can't be asked, and has never said yes on this device, or too long ago. */
  | 'firstLogin'
  /** There is a network, but no answer. */
  | 'officeDown';

const ATTEMPTS = 17;
const PAUSE = 1000;
/** Who waits longer in front of a login page gives up. */
const PATIENCE = 30_000;

const downTexts = ['No Response received from the web service', 'Unable to connect to the remote server'];

const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/** One user has one name, however he types it; an e-mail address keeps its case. */
export const userName = (typed: string): string => {
  const name = typed.trim();
  return name.includes('@') ? name : name.toUpperCase();
};

/** The office's own words. It is "locked" for as long as somebody works on its staff list. */
async function askOffice(username: string, password: string): Promise<string> {
  const url = web.getSyncURL(sync.wrapper({ type: 'validateuser', username, password }));
  for (let attempt = 1; ; attempt++) {
    const reply = await web.get(url, PATIENCE);
    if (reply !== 'locked' || attempt === ATTEMPTS) return reply;
    await wait(PAUSE);
  }
}

/** The login page of a hotel's network answers too: what is no answer of the office counts as none. */
function read(reply: string): Verdict | undefined {
  if (reply === 'TRUE') return 'welcome';
  if (downTexts.some((text) => reply.includes(text))) return 'officeDown';
  return /^(FALSE|locked)/i.test(reply) ? 'refused' : undefined;
}

/** The password that the office accepted last opens the app as long as the office can't be asked. */
function askDevice(name: string, password: string, stranger: Verdict): Verdict {
  const stored = getUser(name).password;
  if (!stored) return stranger;
  return password && cipher.dec(stored) === password ? 'known' : 'refused';
}

export async function checkLogin(name: string, password: string): Promise<Verdict> {
  if (!network.state.value.connected) return askDevice(name, password, 'firstLogin');
  const reply = await askOffice(name, password).catch(() => '');
  return read(reply) ?? askDevice(name, password, 'officeDown');
}

export const isAccepted = (verdict: Verdict): boolean => verdict === 'welcome' || verdict === 'known';
