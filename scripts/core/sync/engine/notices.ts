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
    /** The office has assigned other jobs to the user. They read "Your job assignments have changed." */
    assignmentsChanged: undefined;
    /** They read "You have new messages in your inbox". */
    messagesReceived: undefined;
  }
}

/**
 * Returns "on" if a diary entry assigns work to the user, from today on, and "off" if it doesn't. Returns undefined for
 * an entry in the past, and for one that isn't about work. Work is in the diaries "O" (operations), "A" (appointments)
 * and "S" (sales).
 */
function getAssignment(entry: ReceivedRow, user: SyncRun['user']): 'on' | 'off' | undefined {
  const { dddiary, dddateiso, ddassigned, ddlabact } = entry;
  const isComingWork = /[OAS]/.test(String(dddiary ?? '')) && String(dddateiso ?? '') >= dates.workDay();
  if (!user.ccode || !isComingWork) return undefined;
  const people = { ddassigned: String(ddassigned ?? ''), ddlabact: String(ddlabact ?? '') };
  return isAssignedToUser(people, user) ? 'on' : 'off';
}

/**
 * Returns whether the office has assigned the user to a diary entry, or removed them from one. This is also so if it
 * has deleted an entry of theirs.
 *
 * The assignment is noted in the received rows (`ddnotified`) and stored with them. So the user isn't told again when
 * the same entry is received once more.
 */
async function updateAssignments(
  run: SyncRun,
  { rowsToStore: { Diary = [] }, deletedRows, acknowledgedRows }: IncomingRows,
): Promise<boolean> {
  const deletedEntries = deletedRows.Diary ?? [];
  const rowIds = [...Diary, ...deletedEntries].flatMap(({ tableID }) => tableID || []);
  const storedEntries = await database.q({
    table: 'Diary',
    fields: ['tableID', 'ddnotified', 'dddateiso'],
    conditions: [{ name: 'tableID', op: 'in', val: rowIds }],
    db: run.db,
  });
  const knownAssignments = new Map(storedEntries.map(({ tableID, ddnotified }) => [tableID, ddnotified || 'off']));
  let hasChanged = storedEntries.some(
    ({ tableID, ddnotified, dddateiso }) =>
      ddnotified === 'on' &&
      dddateiso >= dates.workDay() &&
      deletedEntries.some((entry) => Number(entry.tableID) === tableID),
  );
  for (const entry of Diary) {
    const assignment = getAssignment(entry, run.user);
    if (!assignment) continue;
    // An entry that acknowledges a change of this device doesn't tell the user anything new.
    const isAcknowledgement = acknowledgedRows.Diary?.includes(entry);
    const knownAssignment = knownAssignments.get(Number(entry.tableID)) ?? 'off';
    hasChanged ||= !isAcknowledgement && assignment !== knownAssignment;
    entry.ddnotified = assignment;
  }
  return hasChanged;
}

/**
 * Whether the user has got a new message. Messages that they have read on another device don't count, and neither do
 * those of their first download.
 */
const hasNewMessage = ({ kind, username }: SyncRun, { rowsToStore: { Chat = [] } }: IncomingRows): boolean =>
  kind === 'ChatSync' &&
  hasReceivedMessages(username) &&
  Chat.some(({ chfolder, chread, tableID }) => chfolder === 'inbox' && chread !== 'Y' && !tableID);

/**
 * Finds out what the user has to be told about the rows of a reply. Returns the function that tells them after the rows
 * were stored. This has to be found out before, because afterwards no row looks new.
 */
export async function prepareNotices(run: SyncRun, incoming: IncomingRows): Promise<() => void> {
  const haveAssignmentsChanged = await updateAssignments(run, incoming);
  const hasMessage = hasNewMessage(run, incoming);
  incoming.notices.push(...(await findDeletedJobNotices(run, incoming)));
  // The office may have another customer's job under the number of a new job. The user is asked only once for another
  // number, unless they request the customer's job. Then they have to read why it doesn't come.
  const conflictingJobs = incoming.conflictingJobNumbers.filter(
    (job) => !isRefusedJob(job) || run.request.rpidnumber === job,
  );
  return () => {
    for (const job of conflictingJobs) recordRefusedJob(job, translate('Another customer has this number.'));
    if (hasMessage) {
      current.notification = true;
      events.emit('messagesReceived');
    }
    for (const notice of incoming.notices) events.emit('notice', { ...notice, canWait: true });
    if (haveAssignmentsChanged && !run.mode) events.emit('assignmentsChanged');
  };
}
