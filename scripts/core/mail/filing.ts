/*
 * Moves stored messages between folders and deletes them, after the user has confirmed.
 * `moveToSavedFolder` and `deleteMessage` first check that a message is selected, then pass the
 * actual work as a function to `confirmAndRun`, which asks, runs it and turns the outcome into a
 * boolean. Emptying the folder needs no selected message and skips that check.
 */
import { message } from '#core/view/dialogs/message';
import { omitBlank } from '#records/base/filter';
import { chat } from '#records/messages/chat';
import { isUnsentMessage, removeFromOutbox } from './outbox';
import type { MessageWrapper } from './wrapper';

/** Returns whether the work was done. */
async function confirmAndRun(
  question: string,
  title: string,
  work: () => Promise<unknown>,
  { danger = true, affectedMessage }: { danger?: boolean; affectedMessage?: MessageWrapper } = {},
): Promise<boolean> {
  // The stored subject is shown with the question, so that the user sees which message is meant.
  // Without `affectedMessage`, nothing is read and the subject is undefined.
  const [storedMessage] = affectedMessage ? await chat.getByTid(affectedMessage.tableId) : [];
  const isConfirmed = await message.askYesNo(question, { title, danger, subject: storedMessage?.chsubject });
  if (!isConfirmed) return false;
  try {
    await work();
    return true;
  } catch (error) {
    // The caller gets false both for a refusal and for a failure. Only a failure reaches
    // `chat.err`.
    chat.err(error);
    return false;
  }
}

function checkSelection({ tableId }: MessageWrapper): boolean {
  if (!tableId) void message.alert('No message selected', { title: 'No Message' });
  return !!tableId;
}

export async function moveToSavedFolder(selectedMessage: MessageWrapper): Promise<boolean> {
  const move = async () => {
    // Read after the confirmation, so a message that has disappeared meanwhile isn't saved again.
    const [storedMessage] = await chat.getByTid(selectedMessage.tableId);
    if (storedMessage) await chat.save({ tableID: storedMessage.tableID, chfolder: 'saved' });
  };
  const question = 'Are you sure you want to move this item to the Saved Messages Folder?';
  return (
    checkSelection(selectedMessage) &&
    confirmAndRun(question, 'Move Item?', move, { danger: false, affectedMessage: selectedMessage })
  );
}

/** A message that is already in the folder "Deleted", or that was never sent, is deleted for good. */
async function deleteSelectedMessage({ tableId }: MessageWrapper): Promise<void> {
  const [storedMessage] = await chat.getByTid(tableId);
  // Unsent messages must be caught before the last branch, which would only move them to
  // "deleted". For a message in "sent", the first deletion changes the folder to "deleted", and
  // the second removes the row.
  if (storedMessage && isUnsentMessage(storedMessage)) await removeFromOutbox(storedMessage.tableID);
  else if (storedMessage?.chfolder === 'deleted') await chat.del(storedMessage.tableID);
  else if (storedMessage) await chat.save({ tableID: storedMessage.tableID, chfolder: 'deleted' });
}

/** The messages go to the folder "trash", which the user can't open. */
async function emptyDeletedFolder({ rpidnumber }: MessageWrapper): Promise<void> {
  // With a job number, only the deleted messages of that job are taken. A blank number is left out
  // of the filter, so the folder alone decides.
  const deletedMessages = await chat.get({ ...omitBlank({ rpidnumber }), folder: 'deleted' }, { fields: ['tableID'] });
  await chat.save(deletedMessages.map(({ tableID }) => ({ tableID, chfolder: 'trash' })));
}

/** Returns whether something was deleted. */
export async function deleteMessage(selectedMessage: MessageWrapper): Promise<boolean> {
  if (selectedMessage.action === 'Empty') {
    const question = 'Are you sure you want to Empty all Items from the selected Folder?';
    return confirmAndRun(question, 'Empty All Items?', () => emptyDeletedFolder(selectedMessage));
  }
  const question = 'Are you sure you want to delete this item?';
  // The `&&` stops at a missing selection, so the user sees the alert but no question.
  return (
    checkSelection(selectedMessage) &&
    confirmAndRun(question, 'Delete Item', () => deleteSelectedMessage(selectedMessage), {
      affectedMessage: selectedMessage,
    })
  );
}
