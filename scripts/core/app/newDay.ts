import { navigate } from '#core/navigation/navigate';
import { sendBeforeLeaving } from '#core/sync/requests/leaving';
import { user } from '#core/user/user';
import { attempt } from '#core/view/layers/attempt';
import { message } from '#core/view/layers/message';
import { modals } from '#core/view/layers/modals';
import { spinner } from '#core/view/layers/spinner';
import { isAtWork } from '#core/view/pages/atWork';
import { lifecycle } from '#device/lifecycle';
import { isHandedOver } from '#session/access/handOver';
import { isLoggedIn, noteUse } from '#session/access/login';
import { current } from '#session/current';
import { events } from '#session/events';
import { signOut } from './signOut';
import { navToStart } from './startPage';
import { refuseWrongDate, watchDate } from './wrongDate';

const TITLE = 'Who is working?';
const OTHER = 'Somebody else';

/** Asked over the page that is open: what was typed there yesterday is not lost. Nothing is no answer. */
async function isSame(isKept: boolean): Promise<boolean | undefined> {
  const params = current.user.cdesc || current.sync.username;
  if (isKept) {
    const answer = await message.confirm('A new day has begun. Are you %1?', {
      title: TITLE,
      buttons: ['Yes', OTHER],
      params,
    });
    return answer ? answer === 1 : undefined;
  }
  const text = 'A new day has begun. If you are %1, please type your password.';
  const { buttonIndex, input1 } = await message.prompt(text, {
    title: TITLE,
    buttons: ['OK', OTHER],
    params,
    secret: true,
  });
  if (buttonIndex === 2) return false;
  if (buttonIndex && (await spinner.during(() => user.isPassword(input1)))) return true;
  if (buttonIndex) await message.alert('The password entered is invalid.', { title: 'Invalid password' });
  return undefined;
}

/** Yesterday's page says goodbye while its session is still there; the new day begins where a login leads to. */
async function begin(): Promise<void> {
  await navigate.toPage(navToStart(false));
  if (await spinner.during(user.beginDay)) return signOut();
  navigate.clearHistory();
  navToStart();
}

async function ask(username: string): Promise<void> {
  const isDue = () => username === current.sync.username && !isLoggedIn() && !isHandedOver();
  if (!username || !isDue()) return;
  // Yesterday's user may still store what he has entered in a window: for somebody else, all of them close.
  await modals.allClosed();
  // What is exchanged meanwhile must not open the phone to who has just typed a wrong password.
  const isKept = !!user.keptPassword(username);
  let answer: boolean | undefined;
  // Once a wrong date is corrected, the day is still the one on which he signed in.
  while (answer === undefined && isDue()) {
    answer = await isSame(isKept);
    if (answer && (await refuseWrongDate())) answer = undefined;
  }
  if (answer === false) await sendBeforeLeaving();
  if (answer !== undefined && isDue()) await (answer ? begin() : signOut());
}

let isAsking = false;

/** A login lasts for its day, but phones are seldom restarted: who takes this one up on another day may be a colleague. */
async function askWhoWorks(): Promise<void> {
  if (isAsking) return;
  isAsking = true;
  await ask(current.sync.username).finally(() => {
    isAsking = false;
  });
}

const MINUTE = 60_000;

/** Looks at the clock rather than waiting for the morning: a sleeping phone's timers stand still, others stay awake. */
export function watchDay(): void {
  const look = () => void attempt('Day', askWhoWorks);
  const use = () => noteUse() || look();
  setInterval(() => (isAtWork() ? noteUse() : look()), MINUTE);
  watchDate();
  lifecycle.onResume(use);
  // It may come back from a customer only in the morning.
  events.on('pageOpens', ({ bare }) => void (bare || use()));
}
