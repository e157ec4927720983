import { deferUntilIdle } from '#core/app/deferUntilIdle';
import { initSession } from '#core/app/init';
import { signOut } from '#core/app/signOut';
import { sendAutomaticMessages, sendForSignedOutUsers, sendStatusMessage } from '#core/mail/automaticMessages';
import { showUnreadMessageCount } from '#core/mail/unread';
import { navigate } from '#core/navigation/navigate';
import { sync } from '#core/sync/sync';
import { user } from '#core/user/user';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { homeForm } from '#forms/home/homeForm';
import { unfinishedReviewPdfs } from '#forms/reviews/unfinishedDocuments';
import { file } from '#records/files/file';
import { current } from '#session/current';
import { type AppEvents, events } from '#session/events';

/* Lower layers can't call higher ones. They report events instead, and this file says what the app does then. */

/**
 * Replaces the text that is shown while the app starts, for example because a new version first has to create tables.
 */
export function showLoadingText(text: string): void {
  const loadingText = document.querySelector('#loading p');
  if (loadingText) loadingText.textContent = text;
}

const showNotice = ({ title, text, params }: AppEvents['notice']): Promise<unknown> =>
  message.alert(text, { title, params });

/** The notices that are open at the moment. */
const openNotices = new Set<string>();

/**
 * Shows a notice, unless the same one is already open. A full device, for example, may cause it fifty times in a row.
 */
async function showNoticeOnce(notice: AppEvents['notice']): Promise<void> {
  const noticeKey = `${notice.text}\n${notice.params}`;
  if (openNotices.has(noticeKey)) return;
  openNotices.add(noticeKey);
  await showNotice(notice);
  openNotices.delete(noticeKey);
}

/** Whether `finishDocuments` has already run in this session. */
let hasFinishedDocuments = false;

/** Creates the missing PDFs of signed reports and reviews. Only loads the code for PDFs if one is missing. */
async function makeMissingPdfs(): Promise<void> {
  if ((await file.getDrafts()).length) await (await import('#forms/reports/preview/drafts')).finishReportDrafts();
  if (unfinishedReviewPdfs.all().length) await (await import('#forms/reviews/finishDocuments')).finishReviewPdfs();
}

/**
 * Creates missing PDFs when the user opens the first page of a session, because the app may have ended right after the
 * customer has signed a document. Files aren't uploaded before this is done.
 */
function finishDocuments(): void {
  if (!current.sync.username || hasFinishedDocuments) return;
  hasFinishedDocuments = true;
  sync.holdBackFiles(makeMissingPdfs().catch(database.err('Reports')));
}

/**
 * Sends pending messages and updates the home page after a successful sync. If all reference data (settings, staff,
 * pick lists) was downloaded again, prepares the session anew.
 */
function handleSyncEnd({ kind, isSuccessful }: { kind: string; isSuccessful: boolean }): void {
  if (!isSuccessful) return;
  sendAutomaticMessages().catch(database.err('Message'));
  if (kind === 'ChatSync' && current.sync.username) sendForSignedOutUsers().catch(database.err('Sync'));
  if (kind === 'CodeSync_ALL') void initSession();
  else if (current.sync.username) homeForm.display().catch(database.err('Home'));
}

/**
 * Returns a function that shows a notice such as "You have new messages", and opens the given page if the user taps
 * "Show Me".
 */
const createPageNotice = (text: string, title: string, page: string) => async (): Promise<void> => {
  const { username } = current.sync;
  const buttonNumber = await message.confirm(text, { title, buttons: ['Show Me', 'Cancel'] });
  const isSameUser = username === current.sync.username;
  if (buttonNumber === 1 && isSameUser) await navigate.toPage(page);
};

/** Asks the user for another number if the server has refused the number of a new job. Only loads the form then. */
const offerNewJobNumber = async (refusedJob: AppEvents['jobRefused']): Promise<void> =>
  (await import('#forms/jobs/add/refusedNumber')).offerNewJobNumber(refusedJob);

/**
 * Defines how the app reacts to the events of its lower layers. Notices that the user doesn't expect are deferred
 * (`deferUntilIdle`) while the user is typing or scanning, or while a customer holds the phone.
 */
export function registerListeners(): void {
  events.on('failure', ({ label, error }) => database.err(label)(error));
  const showNoticeLater = deferUntilIdle(showNotice);
  events.on('notice', (notice) => {
    if (notice.canWait) showNoticeLater(notice);
    else void showNoticeOnce(notice);
  });
  events.on('databaseConfiguring', () => showLoadingText('Configuring Database.'));
  events.on('deviceEmptied', () => location.reload());

  events.on('settingSaved', user.storeUserCodes);
  // All reference data is about to be downloaded again, including the staff and their settings. So sign out first.
  events.on('codesReplacing', () => void signOut().catch(database.err('Logout')));
  events.on('syncEnded', handleSyncEnd);
  events.on(
    'assignmentsChanged',
    deferUntilIdle(
      createPageNotice('Your job assignments have changed.', 'Changes to Jobs', 'diarySearch.html?search=0'),
    ),
  );
  events.on(
    'messagesReceived',
    deferUntilIdle(createPageNotice('You have new messages in your inbox', 'New Messages', 'messages.html')),
  );

  events.on('statusMessage', (update) => void sendStatusMessage(update).catch(database.err('Message')));
  events.on('pageOpens', finishDocuments);
  events.on('jobRefused', deferUntilIdle(offerNewJobNumber));
  events.on('sessionReset', () => {
    hasFinishedDocuments = false;
  });
  for (const event of ['syncEnded', 'pageOpens'] as const)
    events.on(event, () => void showUnreadMessageCount().catch(database.err('Message')));
}
