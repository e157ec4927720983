import { type BulkQuery, type ChangeSet, database } from '#database/database';
import type { StoredMessage } from '#database/rows';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { noCondition } from '../base/filter';
import { createRecordModule } from '../base/record';
import { getPositionText } from './whereabouts';

const newestFirst = { order: ['chdateiso desc', 'chtimeint desc'] } as const;

/**
 * Reads and saves messages: chat messages, e-mails and text messages.
 *
 * `filter` maps the keys by which callers can search to columns. For example, `get({ folder: 'inbox' })` finds the
 * messages with "inbox" in the column `chfolder`. The newest message comes first, unless the filter contains `noSort`.
 * `getLast` limits the number of messages.
 */
const messageRecords = createRecordModule('Chat', {
  label: 'Message',
  key: 'mid',
  filter: {
    chid: 'chddid',
    read: 'chread',
    folder: 'chfolder',
    // Finds the messages that the user has sent or received.
    user: (userCode) => [[{ name: 'chfrom', op: 'eq', val: userCode }], [{ name: 'chto', op: 'eq', val: userCode }]],
    from: 'chfrom',
    to: 'chto',
    subject: 'chsubject',
    message: 'chmessage',
    noSort: noCondition,
  },
  dateField: 'chdateiso',
  sort: ({ noSort, getLast }) => {
    const limit = getLast ? { limit: Number(getLast) } : {};
    if (noSort === undefined) return { ...newestFirst, ...limit };
    return getLast ? { order: 'tableID desc', ...limit } : {};
  },
});

/** A message between users, an e-mail or a text message. */
export interface MessageWrapper {
  type?: string;
  action?: string;
  folder?: string;
  table?: string;
  rpidnumber?: string;
  /** The diary entry to which the message belongs. */
  ddid?: string;
  read?: string;
  from?: string;
  fromname?: string;
  frompayid?: string;
  to?: string;
  toname?: string;
  topayid?: string;
  cc?: string;
  bcc?: string;
  subject?: string;
  message?: string;
  number?: string;
  mobile?: string;
  attachments?: string;
  guid?: string;
  /** If true, the message isn't added to the change log, because the caller sends it. */
  bypass?: boolean;
}

/** Returns the columns with the sender of a message. The default for a message between users is the current user. */
function createSenderColumns({ type, from, fromname, frompayid }: MessageWrapper) {
  const { ccode: userCode, cdesc: userName, payid } = type === 'Message' ? current.user : {};
  return { chfrom: from || userCode, chfromname: fromname || userName, chfrompayid: frompayid || payid };
}

/**
 * Stores a message between users, an e-mail or a text message, and returns its row ID. To replace a stored message,
 * such as a draft, pass its `tableID`. `chhistory` is what the app needs later to send the message.
 */
function add(request: MessageWrapper, { tableID, chhistory }: Partial<StoredMessage> = {}): Promise<number[]> {
  const now = new Date();
  const time = dates.toShortTime(now);
  return messageRecords.save(
    {
      ...createSenderColumns(request),
      tableID,
      chtype: request.type,
      chaction: request.action,
      chfolder: request.folder,
      chtable: request.table,
      rpidnumber: request.rpidnumber,
      chddid: request.ddid,
      chread: request.read,
      chto: request.to,
      chtoname: request.toname,
      chtopayid: request.topayid,
      chcc: request.cc,
      chbcc: request.bcc,
      chsubject: request.subject,
      chmessage: request.message,
      chnumber: request.number,
      chmobile: request.mobile,
      chattachments: request.attachments,
      guid: request.guid,
      chhistory,
      chdate: dates.toDefault(now),
      chdateiso: dates.toIso(now),
      chtime: time,
      chtimeint: time.replace(':', ''), // for sorting
      ...(!tableID && { chgeolocation: getPositionText() }),
    },
    { bypass: request.bypass }, // if true, the message isn't logged as a change, because the caller sends it
  );
}

/**
 * Prepares the deletion of these messages. With `true`, deletes all messages that the server has, because it can send
 * them again.
 */
function deleteChats(changes: true | ChangeSet): BulkQuery {
  if (changes === true) return { statements: [{ sql: "DELETE FROM Chat WHERE mid != ''" }] };
  return { statements: (changes.Chat ?? []).flatMap(({ tableID }) => database.delq('Chat', tableID) ?? []) };
}

/** The user's chat messages, e-mails and text messages. They are in folders, such as "inbox" and "sent". */
export const chat = {
  ...messageRecords,
  /** Returns a filter for the messages that the current user has sent or received. */
  wrapper: () => messageRecords.wrapper({ user: current.user.ccode }),
  add,
  deleteChats,
};
