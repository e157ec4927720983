import { message } from '#core/view/dialogs/message';
import { omitBlank } from '#records/base/filter';
import { chat } from '#records/messages/chat';
import { isUnsentMessage, removeFromOutbox } from './outbox';
import type { MessageWrapper } from './wrapper';

/**
 * Asks the user for confirmation before a message is saved or deleted, and then calls `work`. The dialog also shows the
 * subject of the `affectedMessage`. Returns whether the work was done.
 */
async function confirmAndRun(
  question: string,
  title: string,
  work: () => Promise<unknown>,
  { danger = true, affectedMessage }: { danger?: boolean; affectedMessage?: MessageWrapper } = {},
): Promise<boolean> {
  const [row] = affectedMessage ? await chat.getByTid(affectedMessage.tableId) : [];
  const isConfirmed = await message.askYesNo(question, { title, danger, subject: row?.chsubject });
  if (!isConfirmed) return false;
  try {
    await work();
    return true;
  } catch (error) {
    chat.err(error);
    return false;
  }
}

/** Returns whether a message is selected. If none is, shows a notice. */
function checkSelection({ tableId }: MessageWrapper): boolean {
  if (!tableId) void message.alert('No message selected', { title: 'No Message' });
  return !!tableId;
}

/** Asks for confirmation and moves a message to the folder "Saved". Returns whether the message was moved. */
export async function saveMessage(request: MessageWrapper): Promise<boolean> {
  const moveToSaved = async () => {
    const [row] = await chat.getByTid(request.tableId);
    if (row) await chat.save({ tableID: row.tableID, chfolder: 'saved' });
  };
  const question = 'Are you sure you want to move this item to the Saved Messages Folder?';
  return (
    checkSelection(request) &&
    confirmAndRun(question, 'Move Item?', moveToSaved, { danger: false, affectedMessage: request })
  );
}

/**
 * Moves a message to the folder "Deleted". A message that is already there, or that was never sent, is deleted for
 * good.
 */
async function deleteSelectedMessage({ tableId }: MessageWrapper): Promise<void> {
  const [row] = await chat.getByTid(tableId);
  if (row && isUnsentMessage(row)) await removeFromOutbox(row.tableID);
  else if (row?.chfolder === 'deleted') await chat.del(row.tableID);
  else if (row) await chat.save({ tableID: row.tableID, chfolder: 'deleted' });
}

/** Moves all messages from the folder "Deleted" to the trash, or only those of one job. */
async function emptyDeletedFolder({ rpidnumber }: MessageWrapper): Promise<void> {
  const rows = await chat.get({ ...omitBlank({ rpidnumber }), folder: 'deleted' }, { fields: ['tableID'] });
  await chat.save(rows.map(({ tableID }) => ({ tableID, chfolder: 'trash' })));
}

/**
 * Asks for confirmation and deletes a message. With the action "Empty", empties the folder "Deleted" instead. Returns
 * whether something was deleted.
 */
export async function deleteMessage(request: MessageWrapper): Promise<boolean> {
  if (request.action === 'Empty') {
    const question = 'Are you sure you want to Empty all Items from the selected Folder?';
    return confirmAndRun(question, 'Empty All Items?', () => emptyDeletedFolder(request));
  }
  const question = 'Are you sure you want to delete this item?';
  return (
    checkSelection(request) &&
    confirmAndRun(question, 'Delete Item', () => deleteSelectedMessage(request), { affectedMessage: request })
  );
}
