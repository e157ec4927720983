import { navigate } from '#core/navigation/navigate';
import { waitForUnfinishedFiles } from '#core/sync/sending/heldFiles';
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
import { initSession } from './init';
import { signOut } from './signOut';
import { findFirstPage, navToStart } from './startPage';

/**
 * Starts a new session because a new day has begun, so that no page still contains data of yesterday. Users who aren't
 * remembered are signed out.
 */
const startNewDay = shareRunningCall(async (): Promise<void> => {
  if (storage.get('loginRemember') !== 'true') return signOut();
  // Leave the open page first, because it may save something that belongs to the old session.
  await navigate.toPage(navToStart(false));
  await spinner.showDuring(async () => {
    await waitForUnfinishedFiles();
    storage.set('loginDate', loginDay());
    await initSession();
  });
  navigate.clearHistory();
  await navigate.toPage(await findFirstPage());
});

const WRONG_DATE_TEXT =
  'The date of this device is wrong. Please correct it in the settings of the device, and check the dates of what you entered last.';

/**
 * Warns the user if the date of the device is wrong. Each sync finds this out, because the office replies with the
 * correct date. The warning isn't repeated while the date stays wrong.
 */
function watchDate(): void {
  let wasWrong = false;
  const showWarning = deferUntilIdle(() => message.alert(WRONG_DATE_TEXT, { title: 'Wrong Date' }));
  events.on('syncEnded', () => {
    const isWrong = isDeviceDateWrong();
    if (isWrong && !wasWrong) showWarning(undefined);
    wasWrong = isWrong;
  });
}

const MINUTE = 60_000;

/**
 * Starts a new session when a new day begins, because a login is only valid for one day, and phones are rarely
 * restarted. This checks the time every minute. A single timer for the next morning would stop while the phone sleeps.
 */
export function watchForNewDay(): void {
  const checkDay = () => {
    const needsNewSession = current.sync.username && !isLoggedIn();
    if (needsNewSession && !isLeftWithCustomer() && !isScreenBusy()) void attempt('Day', startNewDay);
  };
  // Record that the device is in use, because somebody who works past midnight stays signed in.
  const onUse = () => recordActivity() || checkDay();
  setInterval(() => (isUserBusy() ? recordActivity() : checkDay()), MINUTE);
  watchDate();
  lifecycle.onResume(onUse);
  // A customer may only return the device the next morning. Then the next page that opens starts the new session.
  events.on('pageOpens', ({ isFrameless }) => void (isFrameless || onUse()));
}
