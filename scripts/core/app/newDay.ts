import { navigate } from '#core/navigation/navigate';
import { waitForFiles } from '#core/sync/sending/heldFiles';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { isUserBusy } from '#core/view/pages/userActivity';
import { lifecycle } from '#device/lifecycle';
import { storage } from '#device/storage';
import { isLeftWithCustomer } from '#session/access/handOver';
import { isDeviceDateWrong, isLoggedIn, loginDay, recordActivity } from '#session/access/login';
import { current } from '#session/current';
import { events } from '#session/events';
import { shareRunningCall } from '#values/queue';
import { deferUntilIdle, isScreenBusy } from './deferUntilIdle';
import { init } from './init';
import { signOut } from './signOut';
import { findFirstPage, navToStart } from './startPage';

/** A new day is a new session, as after a start: whatever has kept something of yesterday's forgets it. */
const begin = shareRunningCall(async (): Promise<void> => {
  if (storage.get('loginRemember') !== 'true') return signOut();
  // Yesterday's page says goodbye while its session is still there.
  await navigate.toPage(navToStart(false));
  await spinner.showDuring(async () => {
    await waitForFiles();
    storage.set('loginDate', loginDay());
    await init();
  });
  navigate.clearHistory();
  await navigate.toPage(await findFirstPage());
});

const WRONG_DATE =
  'The date of this device is wrong. Please correct it in the settings of the device, and check the dates of what you entered last.';

/** The date may go wrong while somebody works, or have been wrong all day without a network: he hears of it once. */
function watchDate(): void {
  let wasWrong = false;
  const tellCrew = deferUntilIdle(() => message.alert(WRONG_DATE, { title: 'Wrong Date' }));
  events.on('syncEnded', () => {
    const isWrong = isDeviceDateWrong();
    if (isWrong && !wasWrong) tellCrew(undefined);
    wasWrong = isWrong;
  });
}

const MINUTE = 60_000;

/**
 * A login lasts for its day, but phones are seldom restarted. Looks at the clock rather than waiting for the morning: a
 * sleeping phone's timers stand still, others stay awake.
 */
export function watchForNewDay(): void {
  const look = () => {
    if (current.sync.username && !isLoggedIn() && !isLeftWithCustomer() && !isScreenBusy()) void attempt('Day', begin);
  };
  const use = () => recordActivity() || look();
  setInterval(() => (isUserBusy() ? recordActivity() : look()), MINUTE);
  watchDate();
  lifecycle.onResume(use);
  // It may come back from a customer only in the morning.
  events.on('pageOpens', ({ isFrameless }) => void (isFrameless || use()));
}
