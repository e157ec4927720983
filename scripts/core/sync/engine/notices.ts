import { database } from '#database/database';
import { isAssignedToUser } from '#records/diary/assigned';
import { current } from '#session/current';
import { events } from '#session/events';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { findDeletedJobNotices } from '../receiving/deletedJobs';
import type { IncomingRows } from '../receiving/incoming';
import { hasReceivedMessages } from '../receiving/syncTokens';
import type { SyncRun } from '../run/run';
import { isRefusedJob, recordRefusedJob } from '../sending/typedJobs';
import type { ReceivedRow } from '../wire/reply';

declare module '#session/events' {
  interface AppEvents {
    /** The office gave the user other jobs than before: "Your job assignments have changed." */
    assignmentsChanged: undefined;
    /** "You have new messages in your inbox" */
    messagesReceived: undefined;
  }
}

/** Whether an entry gives the user work that lies ahead; nothing when it is not about work. */
function markOf(row: ReceivedRow, user: SyncRun['user']): 'on' | 'off' | undefined {
  const { dddiary, dddateiso, ddassigned, ddlabact } = row;
  const isWork = /[OAS]/.test(String(dddiary ?? '')) && String(dddateiso ?? '') >= dates.workDay();
  if (!user.ccode || !isWork) return undefined;
  const entry = { ddassigned: String(ddassigned ?? ''), ddlabact: String(ddlabact ?? '') };
  return isAssignedToUser(entry, user) ? 'on' : 'off';
}

/**
 * Marks the received diary entries with what the user knows of them; answers whether he was put on one, or taken off. A
 * deleted entry takes him off as well.
 * The mark is stored with its row, so that the same entry is never news twice.
 */
async function markAssignments(
  run: SyncRun,
  { rowsToStore: { Diary = [] }, deletedRows, acknowledgedRows }: IncomingRows,
): Promise<boolean> {
  const deleted = deletedRows.Diary ?? [];
  const stored = await database.q({
    table: 'Diary',
    fields: ['tableID', 'ddnotified', 'dddateiso'],
    conditions: [{ name: 'tableID', op: 'in', val: [...Diary, ...deleted].flatMap(({ tableID }) => tableID || []) }],
    db: run.db,
  });
  const known = new Map(stored.map(({ tableID, ddnotified }) => [tableID, ddnotified || 'off']));
  let isNews = stored.some(
    ({ tableID, ddnotified, dddateiso }) =>
      ddnotified === 'on' && dddateiso >= dates.workDay() && deleted.some((row) => Number(row.tableID) === tableID),
  );
  for (const row of Diary) {
    const mark = markOf(row, run.user);
    if (!mark) continue;
    const isOwn = acknowledgedRows.Diary?.includes(row);
    isNews ||= !isOwn && mark !== (known.get(Number(row.tableID)) ?? 'off');
    row.ddnotified = mark;
  }
  return isNews;
}

/** Not those that came with the user's first download, nor what he has read elsewhere. */
const hasNewMessage = ({ kind, username }: SyncRun, { rowsToStore: { Chat = [] } }: IncomingRows): boolean =>
  kind === 'ChatSync' &&
  hasReceivedMessages(username) &&
  Chat.some(({ chfolder, chread, tableID }) => chfolder === 'inbox' && chread !== 'Y' && !tableID);

/** What is worth a notice, found before the rows are stored: afterwards none of them is new. */
export async function prepareNotices(run: SyncRun, incoming: IncomingRows): Promise<() => void> {
  const hasOtherWork = await markAssignments(run, incoming);
  const hasMessage = hasNewMessage(run, incoming);
  incoming.notices.push(...(await findDeletedJobNotices(run, incoming)));
  // Who asks for the other customer's job has to hear why it doesn't come.
  const taken = incoming.conflictingJobNumbers.filter((job) => !isRefusedJob(job) || run.request.rpidnumber === job);
  return () => {
    for (const job of taken) recordRefusedJob(job, translate('Another customer has this number.'));
    if (hasMessage) {
      current.notification = true;
      events.emit('messagesReceived');
    }
    for (const notice of incoming.notices) events.emit('notice', { ...notice, canWait: true });
    if (hasOtherWork && !run.mode) events.emit('assignmentsChanged');
  };
}
