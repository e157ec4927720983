import { message } from '#core/view/dialogs/message';
import { omitBlank } from '#records/base/filter';
import { chat } from '#records/messages/chat';
import { isUnsent, removeFromOutbox } from './outbox';
import type { MessageWrapper } from './wrapper';

/** Does the work when the user agrees, who reads which message it is; answers whether it was done. */
async function agreed(
  question: string,
  title: string,
  work: () => Promise<unknown>,
  { danger = true, about }: { danger?: boolean; about?: MessageWrapper } = {},
): Promise<boolean> {
  const [row] = about ? await chat.getByTid(about.tableId) : [];
  if (!(await message.askYesNo(question, { title, danger, subject: row?.chsubject }))) return false;
  try {
    await work();
    return true;
  } catch (error) {
    chat.err(error);
    return false;
  }
}

function isChosen({ tableId }: MessageWrapper): boolean {
  if (!tableId) void message.alert('No message selected', { title: 'No Message' });
  return !!tableId;
}

/** Moves a stored message to the saved ones. */
export async function saveMessage(request: MessageWrapper): Promise<boolean> {
  const keep = async () => {
    const [row] = await chat.getByTid(request.tableId);
    if (row) await chat.save({ tableID: row.tableID, chfolder: 'saved' });
  };
  const question = 'Are you sure you want to move this item to the Saved Messages Folder?';
  return isChosen(request) && agreed(question, 'Move Item?', keep, { danger: false, about: request });
}

async function discard({ tableId }: MessageWrapper): Promise<void> {
  const [row] = await chat.getByTid(tableId);
  if (row && isUnsent(row)) await removeFromOutbox(row.tableID);
  else if (row?.chfolder === 'deleted') await chat.del(row.tableID);
  else if (row) await chat.save({ tableID: row.tableID, chfolder: 'deleted' });
}

async function empty({ rpidnumber }: MessageWrapper): Promise<void> {
  const rows = await chat.get({ ...omitBlank({ rpidnumber }), folder: 'deleted' }, { fields: ['tableID'] });
  await chat.save(rows.map(({ tableID }) => ({ tableID, chfolder: 'trash' })));
}

/** Moves a message to the deleted ones, or removes it from there; the action "Empty" moves all of them to the trash. */
export async function deleteMessage(request: MessageWrapper): Promise<boolean> {
  if (request.action === 'Empty') {
    const question = 'Are you sure you want to Empty all Items from the selected Folder?';
    return agreed(question, 'Empty All Items?', () => empty(request));
  }
  const question = 'Are you sure you want to delete this item?';
  return isChosen(request) && agreed(question, 'Delete Item', () => discard(request), { about: request });
}
