import { type BulkQuery, type ChangeSet, database } from '#database/database';
import type { Chat } from '#database/rows';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { noCondition } from '../base/filter';
import { createRecordModule } from '../base/record';
import { getPositionText } from './whereabouts';

const newestFirst = { order: ['chdateiso desc', 'chtimeint desc'] } as const;

/** Reads and saves messages. `filter` has the keys by which they can be found, and their columns. */
const baseModule = createRecordModule('Chat', {
  label: 'Message',
  key: 'mid',
  filter: {
    chid: 'chddid',
    read: 'chread',
    folder: 'chfolder',
    user: (val) => [[{ name: 'chfrom', op: 'eq', val }], [{ name: 'chto', op: 'eq', val }]],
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
  /** If true, the synchronisation doesn't send the message, because the caller does. */
  bypass?: boolean;
}

/** Returns the columns with the sender. By default, this is the current user for a message between users. */
function createSenderColumns({ type, from, fromname, frompayid }: MessageWrapper) {
  const { ccode, cdesc, payid } = type === 'Message' ? current.user : {};
  return { chfrom: from || ccode, chfromname: fromname || cdesc, chfrompayid: frompayid || payid };
}

/** Stores a message and returns its row id. With a `tableID`, the message in this row is replaced. */
function add(request: MessageWrapper, { tableID, chhistory }: Partial<Chat> = {}): Promise<number[]> {
  const now = new Date();
  const chtime = dates.toShortTime(now);
  return baseModule.save(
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
      chtime,
      chtimeint: chtime.replace(':', ''),
      ...(!tableID && { chgeolocation: getPositionText() }),
    },
    { bypass: request.bypass },
  );
}

/**
 * Prepares the deletion of these messages. With `true`, all are deleted that the office has, because it can send them
 * again.
 */
function deleteChats(changes: true | ChangeSet): BulkQuery {
  if (changes === true) return { statements: [{ sql: "DELETE FROM Chat WHERE mid != ''" }] };
  return { statements: (changes.Chat ?? []).flatMap(({ tableID }) => database.delq('Chat', tableID) ?? []) };
}

/** The user's messages, e-mails and text messages. They are in folders, such as "inbox" and "sent". */
export const chat = {
  ...baseModule,
  wrapper: () => baseModule.wrapper({ user: current.user.ccode }),
  add,
  deleteChats,
};
