import { database } from '#database/database';
import type { DiaryEntry } from '#database/rows';
import { isAssignedToUser } from '#records/diary/assigned';
import { current } from '#session/current';
import { events } from '#session/events';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { findDeletedJobNotices } from '../receiving/deletedJobs';
import type { IncomingRows } from '../receiving/incoming';
import { rowIdOf } from '../receiving/keys';
import { hasReceivedMessages } from '../receiving/syncTokens';
import type { SyncRun } from '../run/run';
import { isRefusedJob, recordRefusedJob } from '../sending/typedJobs';
import type { ReceivedRow } from '../wire/reply';

declare module '#session/events' {
  interface AppEvents {
    /** The office has assigned other jobs to the user. They read "Your job assignments have changed." */
    assignmentsChanged: undefined;
    /** The user reads "You have new messages in your inbox". */
    messagesReceived: undefined;
  }
}

/*
 * The column `ddnotified` of a diary entry stores whether its work is assigned to the user or to others. If a reply
 * changes the assignment, the user is notified. The new assignment is stored, so that the user isn't notified twice.
 */
const ASSIGNED_TO_USER = 'on';
const ASSIGNED_TO_OTHERS = 'off';
type Assignment = typeof ASSIGNED_TO_USER | typeof ASSIGNED_TO_OTHERS;

/**
 * Returns whether a diary entry assigns work to the user or to others. Returns undefined for an entry in the past, and
 * for an entry that isn't about work, such as news.
 */
function getAssignment(entry: ReceivedRow, user: SyncRun['user']): Assignment | undefined {
  const { dddiary: diaries, dddateiso: day, ddassigned: assignedPeople, ddlabact: crew } = entry;
  // Work is in the diaries for operations (O), appointments (A) and sales (S).
  const isWork = /[OAS]/.test(String(diaries ?? ''));
  const isUpcoming = String(day ?? '') >= dates.workDay();
  if (!user.ccode || !isWork || !isUpcoming) return undefined;
  const people = { ddassigned: String(assignedPeople ?? ''), ddlabact: String(crew ?? '') };
  return isAssignedToUser(people, user) ? ASSIGNED_TO_USER : ASSIGNED_TO_OTHERS;
}

/** A diary entry as it is stored on this device. */
type StoredEntry = Pick<DiaryEntry, 'tableID' | 'ddnotified' | 'dddateiso'>;

const readStoredEntries = ({ db }: SyncRun, entries: readonly ReceivedRow[]): Promise<StoredEntry[]> =>
  database.q({
    table: 'Diary',
    fields: ['tableID', 'ddnotified', 'dddateiso'],
    conditions: [{ name: 'tableID', op: 'in', val: entries.flatMap(({ tableID }) => tableID || []) }],
    db,
  });

/** Whether the office has deleted a diary entry for which the user still had to work. */
function isWorkOfUserDeleted(storedEntries: readonly StoredEntry[], deletedEntries: readonly ReceivedRow[]): boolean {
  const deletedIds = new Set(deletedEntries.map(rowIdOf));
  return storedEntries.some(
    ({ tableID: rowId, ddnotified: assignment, dddateiso: day }) =>
      deletedIds.has(rowId) && assignment === ASSIGNED_TO_USER && day >= dates.workDay(),
  );
}

/**
 * Returns whether the office has changed the user's work: it has assigned the user to a diary entry, has removed the
 * user from a diary entry, or has deleted an entry with work of the user. The user then gets a notice.
 *
 * Also notes in each received row whether the user is assigned (`ddnotified`). The rows are stored with this value.
 * Otherwise, there would be a second notice when the same diary entry is received once more.
 */
async function recordAssignmentsAndDetectChange(
  run: SyncRun,
  { rowsToStore: { Diary: receivedEntries = [] }, deletedRows, acknowledgedRows }: IncomingRows,
): Promise<boolean> {
  const deletedEntries = deletedRows.Diary ?? [];
  const storedEntries = await readStoredEntries(run, [...receivedEntries, ...deletedEntries]);
  const storedAssignments = new Map(
    storedEntries.map(({ tableID: rowId, ddnotified: assignment }) => [rowId, assignment]),
  );
  let hasChanged = isWorkOfUserDeleted(storedEntries, deletedEntries);
  for (const entry of receivedEntries) {
    const assignment = getAssignment(entry, run.user);
    if (!assignment) continue;
    const storedAssignment = storedAssignments.get(rowIdOf(entry)) || ASSIGNED_TO_OTHERS;
    // If the user has edited the entry on this device, the server only returns what this device has sent.
    const isAcknowledgement = acknowledgedRows.Diary?.includes(entry);
    hasChanged ||= !isAcknowledgement && assignment !== storedAssignment;
    entry.ddnotified = assignment;
  }
  return hasChanged;
}

/**
 * Whether the user gets a notice, because a reply contains a new message for them. Messages that they have read on
 * another device don't count. The first download doesn't count either, because it contains all messages of the past.
 */
function hasNewMessage({ kind, username }: SyncRun, { rowsToStore: { Chat: messages = [] } }: IncomingRows): boolean {
  if (kind !== 'ChatSync' || !hasReceivedMessages(username)) return false;
  return messages.some(({ chfolder: folder, chread: isRead, tableID: storedId }) => {
    const isNewOnDevice = !storedId;
    return folder === 'inbox' && isRead !== 'Y' && isNewOnDevice;
  });
}

/**
 * Finds out which notices the user gets about the rows of a reply, such as new messages or changed assignments. Call
 * this before the rows are stored, because afterwards no row looks new. Returns the function that shows the notices.
 */
export async function prepareNotices(run: SyncRun, incoming: IncomingRows): Promise<() => void> {
  const haveAssignmentsChanged = await recordAssignmentsAndDetectChange(run, incoming);
  const hasMessage = hasNewMessage(run, incoming);
  incoming.notices.push(...(await findDeletedJobNotices(run, incoming)));
  // A new job of this device may have the same number as another customer's job on the server. Then the user is asked
  // for another number, but only once for each job (`isRefusedJob`). If the user requests the other customer's job by
  // its number (`rpidnumber`), they are asked each time.
  const conflictingJobs = incoming.conflictingJobNumbers.filter(
    (jobNumber) => !isRefusedJob(jobNumber) || run.request.rpidnumber === jobNumber,
  );
  return () => {
    for (const jobNumber of conflictingJobs)
      recordRefusedJob(jobNumber, translate('Another customer has this number.'));
    if (hasMessage) {
      current.notification = true;
      events.emit('messagesReceived');
    }
    for (const notice of incoming.notices) events.emit('notice', { ...notice, canWait: true });
    const isStartedByUser = !!run.userRequestMode;
    if (haveAssignmentsChanged && !isStartedByUser) events.emit('assignmentsChanged');
  };
}
