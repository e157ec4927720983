import type { MessageWrapper } from '#core/mail/mail';
import { isUnsent, lodge, withdraw } from '#core/mail/outbox';
import { unfinished } from '#core/mail/unfinished';
import { contentOf } from '#core/mail/wrapper';
import { message } from '#core/view/layers/message';
import { device } from '#device/device';
import { chat } from '#records/messages/chat';

/** The row in the outbox of the message on the page, from the moment in which its writer asks for it to be sent. */
let row: Promise<number> | undefined;
let content = '';

export const lodged = {
  row: (): Promise<number> | undefined => row,

  /** The page has another message, or this one has gone. */
  forget(): void {
    row = undefined;
  },

  /** What its writer has changed is another message to the office, which may have the first one. */
  write(name: string, written: MessageWrapper): Promise<number> {
    if (row && contentOf(written) === content) return row;
    content = contentOf(written);
    const [before, request] = [row, { ...written, guid: device.randomId() }];
    unfinished.add(name, { guid: request.guid });
    const own = (async () => lodge(request, { before: await before }))();
    row = own;
    own.catch(() => {
      if (row === own) row = undefined;
    });
    return own;
  },

  /** What is still to be finished, or wanted no more, must not be sent from the outbox. */
  async takeBack(): Promise<void> {
    const kept = row;
    row = undefined;
    for (const stored of await chat.getByTid(await kept)) if (isUnsent(stored)) await withdraw(stored.tableID);
  },

  /** Tells its writer, who is no longer here, where he finds what has not left. */
  async putDown(name: string, kept = row): Promise<void> {
    const [stored] = await chat.getByTid(await kept);
    if (!stored) return message.popup('The message was not sent. It is kept where you began it.', 'long');
    unfinished.delete(name);
    if (isUnsent(stored)) message.popup('The message was not sent. It is in your Outbox.', 'long');
  },
};
