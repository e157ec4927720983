import { type MessageWrapper, mail } from '#core/mail/mail';
import { isUnsentMessage } from '#core/mail/outbox';
import { showUnreadMessageCount } from '#core/mail/unread';
import { navigate } from '#core/navigation/navigate';
import { syncWorker } from '#core/sync/sync';
import type { Command } from '#core/view/controls/commands';
import { choose } from '#core/view/dialogs/actionSheet';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import { shell } from '#core/view/shell/shellState';
import { database } from '#database/database';
import type { Chat } from '#database/rows';
import { chat } from '#records/messages/chat';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { getFolder, isFolder, messageFilter, selectableFolders } from './folders';

const MAX_MESSAGES = 100;

/** The newest messages of the selected folder. */
const messages = new DataSource<Chat>({
  search: ['chfrom', 'chsubject', 'chnumber', 'chmessage'],
  pageSize: MAX_MESSAGES,
});

/** Whether all messages of the folder are loaded, and not only the newest ones. This is only needed for a search. */
let hasAllMessages = false;

const getJobNumber = (): string => (messageFilter.isJob ? current.removal.rnumber : '');
const createFilter = () => ({ folder: messageFilter.folder, ...(messageFilter.isJob && { rp: getJobNumber() }) });

async function loadMessages(): Promise<void> {
  await messages.load(chat.get(createFilter(), hasAllMessages ? {} : { limit: MAX_MESSAGES }));
}

/** Loads the older messages as well, as soon as the user searches for a text. */
function loadAllForSearch(): void {
  if (!messages.searchText || hasAllMessages) return;
  hasAllMessages = true;
  void attempt('Message', loadMessages);
}

/**
 * Returns a message with the default values of this page. If it lists those of a job, the message is about that job.
 */
const createMessage = (values: MessageWrapper): MessageWrapper => ({
  type: 'Message',
  table: messageFilter.isJob ? 'Removal' : 'Message',
  rpidnumber: getJobNumber(),
  subject: messageFilter.isJob ? `Ref: ${getJobNumber()}` : '',
  ...values,
});

/** Opens a message and marks it as read. */
async function read(row: Chat): Promise<void> {
  const { tableID } = row;
  // Don't log this change for a message in the outbox. Otherwise, the next sync would send the message.
  await chat.save({ tableID, chread: 'Y' }, { bypass: isUnsentMessage(row) }).catch(chat.err);
  await mail.init(createMessage({ action: 'Read', tableId: tableID }));
}

async function chooseFolder(): Promise<void> {
  const folder = await choose(selectableFolders);
  if (!folder) return;
  messageFilter.folder = folder.key;
  await loadMessages();
}

/** Deletes all messages of the folder, or only the visible ones if the user has searched for a text. */
async function deleteAll(): Promise<unknown> {
  const foundMessages = messages.searchText.trim() ? messages.visibleRows : undefined;
  const rows = foundMessages ?? (await chat.get(createFilter(), { fields: ['tableID', 'mid'] }));
  if (!rows.length) return message.alert('There are no items to delete', { title: 'No Items' });
  const question = foundMessages
    ? 'Are you sure you want to delete the messages that were found? There are %1.'
    : 'Are you sure you want to delete all %1 messages?';
  const params = foundMessages ? foundMessages.length : translate(getFolder());
  if (!(await message.askYesNo(question, { title: 'Confirm Delete', params, danger: true }))) return;
  await database.delm(chat.deleteChats({ Chat: rows }));
  // Keep one of them in the trash. If a device has no messages at all, the next sync receives all of them again.
  const mid = rows.find((row) => row.mid)?.mid;
  if (mid) await chat.save({ mid, chfolder: 'trash' }, { bypass: true });
  await Promise.all([loadMessages(), showUnreadMessageCount()]);
  return message.alert('Messages Deleted.', { title: 'Deleted' });
}

/** Receives all messages again. The list is loaded when the sync ends, as after any other sync. */
async function syncReceive(): Promise<void> {
  const hasFailed = await spinner.showDuring(
    async () => (await navigate.checkConnection()) && !(await syncWorker('ChatSync_ALL')),
  );
  if (!hasFailed) return;
  await message.alert('Messages could not be received at this time. Please try again in a few moments.', {
    title: 'Refresh Failed',
  });
}

/** The buttons of the page. The one with the name of the folder selects another folder. */
const commands: Command[] = [
  {
    text: 'New',
    icon: 'compose',
    primary: true,
    run: () =>
      mail.init(createMessage({ action: 'New', ...(messageFilter.isJob && { tableId: current.removal.tableID }) })),
  },
  { text: getFolder, icon: 'down', run: chooseFolder },
  { text: 'Delete All', icon: 'trash', iconOnly: true, danger: true, run: deleteAll },
  { text: 'Refresh', icon: 'refresh', iconOnly: true, run: syncReceive },
];

/** The page that lists the messages of a folder, the newest first. It can be limited to those of the current job. */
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
    shell.banner = messageFilter.isJob;
    hasAllMessages = false;
    visit.addEffect(loadAllForSearch);
    visit.onSyncEnd(loadMessages);
    await loadMessages();
  },
  hide: (): void => messages.clear(),
  reset: (): unknown => Object.assign(messageFilter, { folder: 'inbox', isJob: false }),
};
