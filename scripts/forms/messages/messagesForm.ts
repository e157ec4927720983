import { type MessageWrapper, mail } from '#core/mail/mail';
import { isUnsent } from '#core/mail/outbox';
import { showUnreadCount } from '#core/mail/unread';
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

const NEWEST = 100;

const messages = new DataSource<Chat>({ search: ['chfrom', 'chsubject', 'chnumber', 'chmessage'], pageSize: NEWEST });

/** Only a search needs more of a folder than is shown. */
let isWhole = false;

const job = (): string => (messageFilter.isJob ? current.removal.rnumber : '');
const filter = () => ({ folder: messageFilter.folder, ...(messageFilter.isJob && { rp: job() }) });

async function get(): Promise<void> {
  await messages.load(chat.get(filter(), isWhole ? {} : { limit: NEWEST }));
}

function readOlder(): void {
  if (!messages.searchText || isWhole) return;
  isWhole = true;
  void attempt('Message', get);
}

const describe = (more: MessageWrapper): MessageWrapper => ({
  type: 'Message',
  table: messageFilter.isJob ? 'Removal' : 'Message',
  rpidnumber: job(),
  subject: messageFilter.isJob ? `Ref: ${job()}` : '',
  ...more,
});

async function read(row: Chat): Promise<void> {
  const { tableID } = row;
  // What never reached the office must not slip out with its read mark.
  await chat.save({ tableID, chread: 'Y' }, { bypass: isUnsent(row) }).catch(chat.err);
  await mail.init(describe({ action: 'Read', tableId: tableID }));
}

async function loadFolder(): Promise<void> {
  const chosen = await choose(selectableFolders);
  if (!chosen) return;
  messageFilter.folder = chosen.key;
  await get();
}

/** The folder; with a search, no more than what it shows. */
async function deleteAll(): Promise<unknown> {
  const found = messages.searchText.trim() ? messages.visibleRows : undefined;
  const rows = found ?? (await chat.get(filter(), { fields: ['tableID', 'mid'] }));
  if (!rows.length) return message.alert('There are no items to delete', { title: 'No Items' });
  const question = found
    ? 'Are you sure you want to delete the messages that were found? There are %1.'
    : 'Are you sure you want to delete all %1 messages?';
  const params = found ? found.length : translate(getFolder());
  if (!(await message.askYesNo(question, { title: 'Confirm Delete', params, danger: true }))) return;
  await database.delm(chat.deleteChats({ Chat: rows }));
  // A device without any is taken for one that has lost them: the next regular check would bring them all back.
  const mid = rows.find((row) => row.mid)?.mid;
  if (mid) await chat.save({ mid, chfolder: 'trash' }, { bypass: true });
  await Promise.all([get(), showUnreadCount()]);
  return message.alert('Messages Deleted.', { title: 'Deleted' });
}

/** The end of the run reloads the list, as that of any other does. */
async function syncReceive(): Promise<void> {
  const hasFailed = await spinner.showDuring(
    async () => (await navigate.checkConnection()) && !(await syncWorker('ChatSync_ALL')),
  );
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
    run: () => mail.init(describe({ action: 'New', ...(messageFilter.isJob && { tableId: current.removal.tableID }) })),
  },
  { text: getFolder, icon: 'down', run: loadFolder },
  { text: 'Delete All', icon: 'trash', iconOnly: true, danger: true, run: deleteAll },
  { text: 'Refresh', icon: 'refresh', iconOnly: true, run: syncReceive },
];

/** The messages of one folder, the newest first; in job mode those of the current job. */
export const messagesForm = {
  messages,
  commands,
  getFolder,
  read,
  syncReceive,

  async show({ params, visit }: PageEvent): Promise<void> {
    messageFilter.isJob = params.isJob === 'true';
    // Who is sent here for a message that has not left must find it, whatever has come in meanwhile.
    const isForNews = current.notification && params.folder !== 'outbox';
    messageFilter.folder = isForNews ? 'inbox' : ([params.view, params.folder].find(isFolder) ?? messageFilter.folder);
    if (isForNews) current.notification = false;
    shell.banner = messageFilter.isJob;
    isWhole = false;
    visit.addEffect(readOlder);
    visit.onSyncEnd(get);
    await get();
  },
  hide: (): void => messages.clear(),
  reset: (): unknown => Object.assign(messageFilter, { folder: 'inbox', isJob: false }),
};
