import { navigate } from '#core/navigation/navigate';
import { filesAreFinished } from '#core/sync/sending/unfinished';
import { attempt } from '#core/view/layers/attempt';
import { message } from '#core/view/layers/message';
import { spinner } from '#core/view/layers/spinner';
import { isAtWork } from '#core/view/pages/atWork';
import { lifecycle } from '#device/lifecycle';
import { storage } from '#device/storage';
import { isHandedOver } from '#session/access/handOver';
import { isDateWrong, isLoggedIn, loginDay, noteUse } from '#session/access/login';
import { current } from '#session/current';
import { events } from '#session/events';
import { shared } from '#values/turns';
import { forCrew, isBusy } from './forCrew';
import { init } from './init';
import { signOut } from './signOut';
import { firstPage, navToStart } from './startPage';

/** A new day is a new session, as after a start: whatever has kept something of yesterday's forgets it. */
const begin = shared(async (): Promise<void> => {
  if (storage.get('loginRemember') !== 'true') return signOut();
  // Yesterday's page says goodbye while its session is still there.
  await navigate.toPage(navToStart(false));
  await spinner.during(async () => {
    await filesAreFinished();
    storage.set('loginDate', loginDay());
    await init();
  });
  navigate.clearHistory();
  await navigate.toPage(await firstPage());
});

const WRONG_DATE =
  'The date of this device is wrong. Please correct it in the settings of the device, and check the dates of what you entered last.';

/** The date may go wrong while somebody works, or have been wrong all day without a network: he hears of it once. */
function watchDate(): void {
  let wasWrong = false;
  const tellCrew = forCrew(() => message.alert(WRONG_DATE, { title: 'Wrong Date' }));
  events.on('syncEnded', () => {
    const isWrong = isDateWrong();
    if (isWrong && !wasWrong) tellCrew(undefined);
    wasWrong = isWrong;
  });
}

const MINUTE = 60_000;

/**
 * A login lasts for its day, but phones are seldom restarted. Looks at the clock rather than waiting for the morning: a
 * sleeping phone's timers stand still, others stay awake.
 */
export function watchDay(): void {
  const look = () => {
    if (current.sync.username && !isLoggedIn() && !isHandedOver() && !isBusy()) void attempt('Day', begin);
  };
  const use = () => noteUse() || look();
  setInterval(() => (isAtWork() ? noteUse() : look()), MINUTE);
  watchDate();
  lifecycle.onResume(use);
  // It may come back from a customer only in the morning.
  events.on('pageOpens', ({ bare }) => void (bare || use()));
}
