/*
 * Lists the messages of one folder, limited to the current job if the page was opened for a job,
 * with commands to write, open, delete and fetch messages. What is listed follows from
 * messageFilter, which outlives a visit: createFilter turns it into a query, and loadMessages
 * fills the list with the result. At first at most 100 rows are loaded; a search makes the list
 * load everything in the folder. Writing and opening both go through mail.init, with a wrapper
 * from createMessage.
 */
import { type MessageWrapper, mail } from '#core/mail/mail';
import { isUnsentMessage } from '#core/mail/outbox';
import { showUnreadMessageCount } from '#core/mail/unread';
import { navigate } from '#core/navigation/navigate';
import { syncWorker } from '#core/sync/sync';
import type { Command } from '#core/view/controls/commands';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import { shell } from '#core/view/shell/shellState';
import { database } from '#database/database';
import type { StoredMessage } from '#database/rows';
import { chat } from '#records/messages/chat';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { getFolder, isFolder, messageFilter, selectableFolders } from './folders';

/**
 * Serves as the limit of the first query and as the page size of the list, so the first load fits
 * on one page.
 */
const MAX_MESSAGES = 100;

const messages = new DataSource<StoredMessage>({
  search: ['chfrom', 'chsubject', 'chnumber', 'chmessage'],
  pageSize: MAX_MESSAGES,
});

/** The older messages are only needed for a search. */
let hasAllMessages = false;

const getJobNumber = (): string => (messageFilter.isJob ? current.removal.rnumber : '');
/**
 * Without a job, rp is left out instead of being an empty string, because spreading false adds
 * nothing. For the inbox of job 123, the filter is { folder: 'inbox', rp: '123' }.
 */
const createFilter = () => ({ folder: messageFilter.folder, ...(messageFilter.isJob && { rp: getJobNumber() }) });

async function loadMessages(): Promise<void> {
  await messages.load(chat.get(createFilter(), hasAllMessages ? {} : { limit: MAX_MESSAGES }));
}

/**
 * Runs as an effect of the visit. The flag is set before loading, so that more typing doesn't
 * start another full load. It stays set until the next show, so a change of folder or a sync
 * during this visit loads everything too.
 */
function loadAllForSearch(): void {
  if (!messages.searchText || hasAllMessages) return;
  hasAllMessages = true;
  void attempt('Message', loadMessages);
}

/**
 * The values come last, so that a caller can replace each default. For job 123, the subject starts
 * as "Ref: 123".
 */
const createMessage = (values: MessageWrapper): MessageWrapper => ({
  type: 'Message',
  table: messageFilter.isJob ? 'Removal' : 'Message',
  rpidnumber: getJobNumber(),
  subject: messageFilter.isJob ? `Ref: ${getJobNumber()}` : '',
  ...values,
});

async function read(storedMessage: StoredMessage): Promise<void> {
  const { tableID } = storedMessage;
  const isInOutbox = isUnsentMessage(storedMessage);
  // With `bypass`, the change isn't logged for the next sync, which would otherwise send the message from the outbox.
  await chat.save({ tableID, chread: 'Y' }, { bypass: isInOutbox }).catch(chat.err);
  await mail.init(createMessage({ action: 'Read', tableId: tableID }));
}

/**
 * When no folder is chosen, the filter and the list stay as they are.
 */
async function loadFolder(): Promise<void> {
  const folder = await showActionSheet(selectableFolders);
  if (!folder) return;
  messageFilter.folder = folder.key;
  await loadMessages();
}

/**
 * During a search, only the visible rows are deleted. Otherwise the folder is queried again
 * without a limit, because the list may hold just the first 100 messages. A search text of only
 * spaces counts as no search.
 */
async function deleteAll(): Promise<unknown> {
  const isSearching = !!messages.searchText.trim();
  const foundMessages = isSearching ? messages.visibleRows : undefined;
  const messagesToDelete = foundMessages ?? (await chat.get(createFilter(), { fields: ['tableID', 'mid'] }));
  if (!messagesToDelete.length) return message.alert('There are no items to delete', { title: 'No Items' });
  const question = foundMessages
    ? 'Are you sure you want to delete the messages that were found? There are %1.'
    : 'Are you sure you want to delete all %1 messages?';
  // The %1 is a number during a search, as in "There are 12.", and otherwise the name of the
  // folder, as in "delete all Inbox messages".
  const params = foundMessages ? foundMessages.length : translate(getFolder());
  if (!(await message.askYesNo(question, { title: 'Confirm Delete', params, danger: true }))) return;
  await database.delm(chat.deleteChats({ Chat: messagesToDelete }));
  // Keep one of the messages in the trash, because the next sync downloads all messages again if the device has none.
  const serverKey = messagesToDelete.find(({ mid }) => mid)?.mid;
  // This has to follow the deletion, which covers the same message. If none of the messages has a
  // mid, nothing is kept.
  if (serverKey) await chat.save({ mid: serverKey, chfolder: 'trash' }, { bypass: true });
  await Promise.all([loadMessages(), showUnreadMessageCount()]);
  return message.alert('Messages Deleted.', { title: 'Deleted' });
}

/**
 * The alert is for a sync that fails while there is a connection. Without one, hasFailed is false
 * and this function shows nothing itself. The list isn't loaded here either: show has registered
 * loadMessages for the end of a sync.
 */
async function syncReceive(): Promise<void> {
  const hasFailed = await spinner.showDuring(async () => {
    const isConnected = await navigate.checkConnection();
    return isConnected && !(await syncWorker('ChatSync_ALL'));
  });
  if (!hasFailed) return;
  await message.alert('Messages could not be received at this time. Please try again in a few moments.', {
    title: 'Refresh Failed',
  });
}

const commands: Command[] = [
  {
    text: 'New',
    icon: 'compose',
    primary: true,
    // For a job, tableId is the id of the job and belongs to the table "Removal", which
    // createMessage fills in.
    run: () =>
      mail.init(createMessage({ action: 'New', ...(messageFilter.isJob && { tableId: current.removal.tableID }) })),
  },
  { text: getFolder, icon: 'down', run: loadFolder },
  { text: 'Delete All', icon: 'trash', iconOnly: true, danger: true, run: deleteAll },
  { text: 'Refresh', icon: 'refresh', iconOnly: true, run: syncReceive },
];

export const messagesForm = {
  messages,
  commands,
  getFolder,
  read,
  syncReceive,

  async show({ params, visit }: PageEvent): Promise<void> {
    messageFilter.isJob = params.isJob === 'true';
    const hasNewMessages = current.notification && params.folder !== 'outbox';
    // The view goes before the folder, and a name that isn't a folder is skipped: view "list" with
    // folder "sent" opens "sent". If neither fits, the folder of the last visit stays. New
    // messages overrule all this and open the inbox, unless the outbox was asked for.
    const requestedFolder = [params.view, params.folder].find(isFolder);
    messageFilter.folder = hasNewMessages ? 'inbox' : (requestedFolder ?? messageFilter.folder);
    if (hasNewMessages) current.notification = false;
    shell.isJobBannerVisible = messageFilter.isJob;
    hasAllMessages = false;
    visit.addEffect(loadAllForSearch);
    visit.onSyncEnd(loadMessages);
    await loadMessages();
  },
  hide: (): void => messages.clear(),
  reset: (): unknown => Object.assign(messageFilter, { folder: 'inbox', isJob: false }),
};
