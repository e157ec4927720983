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

/*
 * Lower layers can't call higher ones. They report events instead, and this file says what the app does then.
 */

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

/** Makes the PDFs of signed reports and reviews that have none yet. The code for it is only loaded if there are any. */
async function makeMissingPdfs(): Promise<void> {
  if ((await file.getDrafts()).length) await (await import('#forms/reports/preview/drafts')).finishReportDrafts();
  if (unfinishedReviewPdfs.all().length) await (await import('#forms/reviews/finishDocuments')).finishReviewPdfs();
}

/**
 * Makes missing PDFs when the user opens the first page of a session. The app may have ended before the PDF of a signed
 * document was made.
 */
function finishDocuments(): void {
  if (!current.sync.username || hasFinishedDocuments) return;
  hasFinishedDocuments = true;
  sync.holdBackFiles(makeMissingPdfs().catch(database.err('Reports')));
}

/** Sends waiting messages and updates the home page after a successful sync. New codes require a new session. */
function handleSyncEnd({ kind, isSuccessful }: { kind: string; isSuccessful: boolean }): void {
  if (!isSuccessful) return;
  sendAutomaticMessages().catch(database.err('Message'));
  if (kind === 'ChatSync' && current.sync.username) sendForSignedOutUsers().catch(database.err('Sync'));
  if (kind === 'CodeSync_ALL') void initSession();
  else if (current.sync.username) homeForm.display().catch(database.err('Home'));
}

/**
 * Returns a function that tells the user some news, and opens a page with them if the user wants it. If another user
 * has signed in before the answer, the page isn't opened.
 */
const createPageOffer = (text: string, title: string, page: string) => async (): Promise<void> => {
  const { username } = current.sync;
  const answer = await message.confirm(text, { title, buttons: ['Show Me', 'Cancel'] });
  if (answer === 1 && username === current.sync.username) await navigate.toPage(page);
};

/** Asks the user for another number if the office has refused the one of a new job. The form is only loaded then. */
const offerNewJobNumber = async (refusedJob: AppEvents['jobRefused']): Promise<void> =>
  (await import('#forms/jobs/add/refusedNumber')).offerNewJobNumber(refusedJob);

/**
 * Connects the events of the lower layers with what the app does about them. Messages that the user doesn't expect are
 * deferred while they are busy, or while a customer has the phone.
 */
export function registerListeners(): void {
  events.on('failure', ({ label, error }) => database.err(label)(error));
  const showNoticeLater = deferUntilIdle(showNotice);
  events.on('notice', (notice) => void (notice.canWait ? showNoticeLater : showNoticeOnce)(notice));
  events.on('databaseConfiguring', () => showLoadingText('Configuring Database.'));
  events.on('deviceEmptied', () => location.reload());

  events.on('settingSaved', user.storeUserCodes);
  events.on('codesReplacing', () => void signOut().catch(database.err('Logout')));
  events.on('syncEnded', handleSyncEnd);
  events.on(
    'assignmentsChanged',
    deferUntilIdle(
      createPageOffer('Your job assignments have changed.', 'Changes to Jobs', 'diarySearch.html?search=0'),
    ),
  );
  events.on(
    'messagesReceived',
    deferUntilIdle(createPageOffer('You have new messages in your inbox', 'New Messages', 'messages.html')),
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
