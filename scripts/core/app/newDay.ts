import { navigate } from '#core/navigation/navigate';
import { waitForUnfinishedFiles } from '#core/sync/sending/heldFiles';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { isUserBusy } from '#core/view/pages/userActivity';
import { lifecycle } from '#device/lifecycle';
import { storage } from '#device/storage';
import { isDeviceHandedToCustomer } from '#session/access/handOver';
import { currentWorkingDay, extendLoginIfValid, isDeviceDateWrong, isLoggedIn } from '#session/access/login';
import { current } from '#session/current';
import { events } from '#session/events';
import { shareRunningCall } from '#values/queue';
import { deferUntilIdle, isScreenBusy } from './deferUntilIdle';
import { initSession } from './init';
import { signOut } from './signOut';
import { findFirstPage, navToStart } from './startPage';

/** No page may still show yesterday's data. Several events may notice the new day at once, so they share a call. */
const startNewDay = shareRunningCall(async (): Promise<void> => {
  if (storage.get('loginRemember') !== 'true') return signOut();
  // Leave the open page first, because it may save something that belongs to the old session.
  const shouldOpen = false;
  await navigate.toPage(navToStart(shouldOpen));
  await spinner.showDuring(async () => {
    await waitForUnfinishedFiles();
    storage.set('loginDate', currentWorkingDay());
    await initSession();
  });
  navigate.clearHistory();
  await navigate.toPage(await findFirstPage());
});

const WRONG_DATE_TEXT =
  'The date of this device is wrong. Please correct it in the settings of the device, and check the dates of what you entered last.';

/** The date is checked after each sync, because the server sends the correct one. */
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
 * A login is only valid for one day. The time is checked every minute, because a single timer for the next morning
 * would stop while the phone sleeps.
 */
export function watchForNewDay(): void {
  const startNewDayIfNeeded = () => {
    const needsNewSession = current.sync.username && !isLoggedIn();
    if (needsNewSession && !isDeviceHandedToCustomer() && !isScreenBusy()) void attempt('Day', startNewDay);
  };
  const handleActivity = () => {
    // A crew that works past midnight stays signed in.
    const isLoginValid = extendLoginIfValid();
    if (!isLoginValid) startNewDayIfNeeded();
  };
  setInterval(() => (isUserBusy() ? extendLoginIfValid() : startNewDayIfNeeded()), MINUTE);
  watchDate();
  lifecycle.onResume(handleActivity);
  // No new session starts while a customer holds the device. If they return it the next morning, the next page that the
  // crew opens starts the session. Ignore the login and the setup, which are the only pages without a frame.
  events.on('pageOpens', ({ isFrameless: isLoginOrSetup }) => {
    if (!isLoginOrSetup) handleActivity();
  });
}
