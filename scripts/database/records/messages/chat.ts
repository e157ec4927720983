import { type BulkQuery, type ChangeSet, database } from '#database/database';
import type { StoredMessage } from '#database/rows';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { noCondition } from '../base/filter';
import { createRecordModule } from '../base/record';
import { getPositionText } from './whereabouts';

const newestFirst = { order: ['chdateiso desc', 'chtimeint desc'] } as const;

/** The newest message comes first, unless the filter has `noSort`. */
const messageRecords = createRecordModule('Chat', {
  label: 'Message',
  key: 'mid',
  filter: {
    chid: 'chddid', // the diary entry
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

/** The default for a message between users ("Message") is the current user. */
function createSenderColumns({ type, from, fromname, frompayid }: MessageWrapper) {
  const { ccode: userCode, cdesc: userName, payid } = type === 'Message' ? current.user : {};
  return { chfrom: from || userCode, chfromname: fromname || userName, chfrompayid: frompayid || payid };
}

/** To replace a stored message, such as a draft, pass its `tableID`. */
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
    { bypass: request.bypass },
  );
}

/** Only returns the statements. With `true`, messages that the server doesn't have stay. */
function deleteChats(changes: true | ChangeSet): BulkQuery {
  if (changes === true) return { statements: [{ sql: "DELETE FROM Chat WHERE mid != ''" }] };
  return { statements: (changes.Chat ?? []).flatMap(({ tableID }) => database.delq('Chat', tableID) ?? []) };
}

export const chat = {
  ...messageRecords,
  wrapper: () => messageRecords.wrapper({ user: current.user.ccode }),
  add,
  deleteChats,
};
