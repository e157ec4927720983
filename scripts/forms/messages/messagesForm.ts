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

const MAX_MESSAGES = 100;

/** The newest messages of the selected folder. */
const messages = new DataSource<StoredMessage>({
  search: ['chfrom', 'chsubject', 'chnumber', 'chmessage'],
  pageSize: MAX_MESSAGES,
});

/** Whether all messages of the folder are loaded, and not only the newest ones. This is only needed for a search. */
let hasAllMessages = false;

/** Returns the number of the current job if the page lists only its messages. Otherwise returns an empty text. */
const getJobNumber = (): string => (messageFilter.isJob ? current.removal.rnumber : '');
const createFilter = () => ({ folder: messageFilter.folder, ...(messageFilter.isJob && { rp: getJobNumber() }) });

/** Loads the messages of the selected folder. */
async function loadMessages(): Promise<void> {
  await messages.load(chat.get(createFilter(), hasAllMessages ? {} : { limit: MAX_MESSAGES }));
}

/** Loads the older messages of the folder as well, as soon as the user searches for a text. */
function loadAllForSearch(): void {
  if (!messages.searchText || hasAllMessages) return;
  hasAllMessages = true;
  void attempt('Message', loadMessages);
}

/** Returns a message with default values. If the page lists the messages of a job, the message is about this job. */
const createMessage = (values: MessageWrapper): MessageWrapper => ({
  type: 'Message',
  table: messageFilter.isJob ? 'Removal' : 'Message',
  rpidnumber: getJobNumber(),
  subject: messageFilter.isJob ? `Ref: ${getJobNumber()}` : '',
  ...values,
});

/** Opens a stored message and marks it as read. */
async function read(storedMessage: StoredMessage): Promise<void> {
  const { tableID } = storedMessage;
  const isInOutbox = isUnsentMessage(storedMessage);
  // For a message in the outbox, `bypass` keeps this change out of the change log. Otherwise, the next sync would send
  // the message.
  await chat.save({ tableID, chread: 'Y' }, { bypass: isInOutbox }).catch(chat.err);
  await mail.init(createMessage({ action: 'Read', tableId: tableID })); // opens the message
}

async function loadFolder(): Promise<void> {
  const folder = await showActionSheet(selectableFolders);
  if (!folder) return;
  messageFilter.folder = folder.key;
  await loadMessages();
}

/** Deletes all messages of the folder if the user agrees, or only those that they have found with a search. */
async function deleteAll(): Promise<unknown> {
  const isSearching = !!messages.searchText.trim();
  const foundMessages = isSearching ? messages.visibleRows : undefined;
  const messagesToDelete = foundMessages ?? (await chat.get(createFilter(), { fields: ['tableID', 'mid'] }));
  if (!messagesToDelete.length) return message.alert('There are no items to delete', { title: 'No Items' });
  const question = foundMessages
    ? 'Are you sure you want to delete the messages that were found? There are %1.'
    : 'Are you sure you want to delete all %1 messages?';
  const params = foundMessages ? foundMessages.length : translate(getFolder());
  if (!(await message.askYesNo(question, { title: 'Confirm Delete', params, danger: true }))) return;
  // `deleteChats` returns the SQL statements that delete the messages. `delm` runs them in one transaction.
  await database.delm(chat.deleteChats({ Chat: messagesToDelete }));
  // Keep one of the messages in the trash, because the next sync downloads all messages again if the device has none.
  // `bypass` keeps this change out of the change log, so it isn't sent to the server.
  const serverKey = messagesToDelete.find(({ mid }) => mid)?.mid;
  if (serverKey) await chat.save({ mid: serverKey, chfolder: 'trash' }, { bypass: true });
  await Promise.all([loadMessages(), showUnreadMessageCount()]);
  return message.alert('Messages Deleted.', { title: 'Deleted' });
}

/** Downloads all messages again. When the download ends, the page loads its list, as after any sync. */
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

/**
 * The buttons above the list of messages. "New" opens an empty message (`mail.init`). The second button shows the name
 * of the folder, and lets the user choose another one.
 */
const commands: Command[] = [
  {
    text: 'New',
    icon: 'compose',
    primary: true,
    run: () =>
      mail.init(createMessage({ action: 'New', ...(messageFilter.isJob && { tableId: current.removal.tableID }) })),
  },
  { text: getFolder, icon: 'down', run: loadFolder },
  { text: 'Delete All', icon: 'trash', iconOnly: true, danger: true, run: deleteAll },
  { text: 'Refresh', icon: 'refresh', iconOnly: true, run: syncReceive },
];

/**
 * The page that lists the messages of a folder, the newest first. Some links only open those of the current job. Then
 * the banner with the job is visible, too.
 */
export const messagesForm = {
  messages,
  commands,
  getFolder,
  read,
  syncReceive,

  async show({ params, visit }: PageEvent): Promise<void> {
    messageFilter.isJob = params.isJob === 'true';
    // If new messages have arrived, show the inbox, unless the page was opened for the outbox.
    const hasNewMessages = current.notification && params.folder !== 'outbox';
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
