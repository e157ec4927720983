import { betweenWindows, forCrew } from '#core/app/forCrew';
import { init } from '#core/app/init';
import { signOut } from '#core/app/signOut';
import { lookForLeftovers, sendStatus, sendWaitingStatus } from '#core/mail/postman';
import { showUnread } from '#core/mail/unread';
import { navigate } from '#core/navigation/navigate';
import { sync } from '#core/sync/sync';
import { user } from '#core/user/user';
import { message } from '#core/view/layers/message';
import { database } from '#database/database';
import { homeForm } from '#forms/home/homeForm';
import { offerNumber } from '#forms/jobs/add/refusedNumber';
import { current } from '#session/current';
import { type AppEvents, events } from '#session/events';
import { translate } from '#session/language/translation';

/** A new version may have to build its tables first: who waits for the app should know why. */
export function tellWhileLoading(text: string): void {
  const line = document.querySelector('#loading p');
  if (line) line.textContent = text;
}

const untold = new Set<string>();

/** A full device fails fifty ticks in a row: the user reads it once. */
async function tellOnce({ title, text, params, toOffice }: AppEvents['notice']): Promise<void> {
  const news = `${text}\n${params}`;
  if (untold.has(news)) return;
  untold.add(news);
  if (toOffice) await offerToWrite(text, { title, params }, toOffice);
  else await message.alert(text, { title, params });
  untold.delete(news);
}

async function offerToWrite(text: string, options: { title: string; params?: string }, letter: string): Promise<void> {
  const { username } = current.sync;
  const isWanted = await message.agrees(text, { ...options, buttons: ['Write Message', 'Close'] });
  if (!isWanted || username !== current.sync.username) return;
  const { mail } = await import('#core/mail/mail');
  await mail.init({ action: 'New', type: 'Message', subject: translate(options.title), message: letter });
}

let isLookedFor = false;

/** Once in a session: the user's last one may have ended before a signed paper was printed. */
function finishPapers(): void {
  if (!current.sync.username || isLookedFor) return;
  isLookedFor = true;
  const finish = async () => (await import('#forms/reports/preview/drafts')).finishDrafts();
  sync.holdFiles(finish().catch(database.err('Reports')));
}

function afterSync({ kind, result }: { kind: string; result: boolean }): void {
  if (!result) return;
  sendWaitingStatus().catch(database.err('Message'));
  if (kind === 'CodeSync_ALL') void init();
  else if (current.sync.username) homeForm.display().catch(database.err('Home'));
}

/**
 * Offers a page to look at. Who left his phone alone for hours finds one question, not a pile of them; and an answer
 * given after his session opens nothing.
 */
function offer(text: string, title: string, page: string): () => void {
  let isOpen = false;
  const ask = async () => {
    const { username } = current.sync;
    const answer = await message.confirm(text, { title, buttons: ['Show Me', 'Cancel'] });
    isOpen = false;
    if (answer === 1 && username && username === current.sync.username) await navigate.toPage(page);
  };
  return () => {
    if (!isOpen) void ask();
    isOpen = true;
  };
}

/** Ties what the lower floors tell to those above who care. */
export function hearNews(): void {
  events.on('failure', ({ label, error }) => database.err(label)(error));
  const [tellNow, tellLater] = [forCrew(tellOnce), betweenWindows(tellOnce)];
  events.on('notice', (notice) => void (notice.isNews ? tellLater : tellNow)(notice));
  events.on('databaseConfiguring', () => tellWhileLoading('Configuring Database.'));
  events.on('deviceEmptied', () => location.reload());

  events.on('settingSaved', user.keepUserCodes);
  events.on('codesReplacing', () => void signOut().catch(database.err('Logout')));
  events.on('syncEnded', afterSync);
  events.on(
    'assignmentsChanged',
    betweenWindows(offer('Your job assignments have changed.', 'Changes to Jobs', 'diarySearch.html?search=0')),
  );
  events.on(
    'messagesReceived',
    betweenWindows(offer('You have new messages in your inbox', 'New Messages', 'messages.html')),
  );
  events.on(
    'officeError',
    forCrew(({ text }) => message.alert(text, { title: 'Error' })),
  );

  events.on('statusMessage', (update) => void sendStatus(update).catch(database.err('Message')));
  events.on('pageOpens', ({ bare }) => void (bare || lookForLeftovers().catch(database.err('Message'))));
  events.on(
    'messageStuck',
    betweenWindows(
      offer('A message has not been sent. It is in your Outbox.', 'Not Sent', 'messages.html?folder=outbox'),
    ),
  );
  events.on('pageOpens', finishPapers);
  events.on(
    'jobRefused',
    betweenWindows((news) => offerNumber(news).catch(database.err('Job'))),
  );
  events.on('sessionReset', () => {
    isLookedFor = false;
  });
  for (const news of ['syncEnded', 'pageOpens'] as const)
    events.on(news, () => void showUnread().catch(database.err('Message')));
}
