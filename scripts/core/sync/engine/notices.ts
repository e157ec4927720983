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
    /** The user reads "Your job assignments have changed." */
    assignmentsChanged: undefined;
    /** The user reads "You have new messages in your inbox". */
    messagesReceived: undefined;
  }
}

// The column `ddnotified` of a diary entry stores its last assignment, so that the user is told of a change only once.
const ASSIGNED_TO_USER = 'on';
const ASSIGNED_TO_OTHERS = 'off';
type Assignment = typeof ASSIGNED_TO_USER | typeof ASSIGNED_TO_OTHERS;

/** Returns undefined for an entry in the past, and for an entry that isn't about work, such as news. */
function getAssignment(entry: ReceivedRow, user: SyncRun['user']): Assignment | undefined {
  const { dddiary: diaries, dddateiso: day, ddassigned: assignedPeople, ddlabact: crew } = entry;
  // Work is in the diaries for operations (O), appointments (A) and sales (S).
  const isWork = /[OAS]/.test(String(diaries ?? ''));
  const isUpcoming = String(day ?? '') >= dates.workDay();
  if (!user.ccode || !isWork || !isUpcoming) return undefined;
  const people = { ddassigned: String(assignedPeople ?? ''), ddlabact: String(crew ?? '') };
  return isAssignedToUser(people, user) ? ASSIGNED_TO_USER : ASSIGNED_TO_OTHERS;
}

type StoredEntry = Pick<DiaryEntry, 'tableID' | 'ddnotified' | 'dddateiso'>;

const readStoredEntries = ({ db }: SyncRun, entries: readonly ReceivedRow[]): Promise<StoredEntry[]> =>
  database.q({
    table: 'Diary',
    fields: ['tableID', 'ddnotified', 'dddateiso'],
    conditions: [{ name: 'tableID', op: 'in', val: entries.flatMap(({ tableID }) => tableID || []) }],
    db,
  });

function isWorkOfUserDeleted(storedEntries: readonly StoredEntry[], deletedEntries: readonly ReceivedRow[]): boolean {
  const deletedIds = new Set(deletedEntries.map(rowIdOf));
  return storedEntries.some(
    ({ tableID: rowId, ddnotified: assignment, dddateiso: day }) =>
      deletedIds.has(rowId) && assignment === ASSIGNED_TO_USER && day >= dates.workDay(),
  );
}

/** Also writes the assignments into the received rows, so that they are stored. */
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

/** The first download doesn't count, because it contains all messages of the past. */
function hasNewMessage({ kind, username }: SyncRun, { rowsToStore: { Chat: messages = [] } }: IncomingRows): boolean {
  if (kind !== 'ChatSync' || !hasReceivedMessages(username)) return false;
  return messages.some(({ chfolder: folder, chread: isRead, tableID: storedId }) => {
    const isNewOnDevice = !storedId;
    return folder === 'inbox' && isRead !== 'Y' && isNewOnDevice;
  });
}

/** Call this before the rows are stored, because afterwards no row looks new. Call the result to show the notices. */
export async function prepareNotices(run: SyncRun, incoming: IncomingRows): Promise<() => void> {
  const haveAssignmentsChanged = await recordAssignmentsAndDetectChange(run, incoming);
  const hasMessage = hasNewMessage(run, incoming);
  incoming.notices.push(...(await findDeletedJobNotices(run, incoming)));
  // The user is asked for another number only once for each new job, unless they request the other customer's job.
  const conflictingJobs = incoming.conflictingJobNumbers.filter(
    (jobNumber) => !isRefusedJob(jobNumber) || run.request.rpidnumber === jobNumber,
  );
  return () => {
    for (const jobNumber of conflictingJobs)
      recordRefusedJob(jobNumber, translate('Another customer has this number.'));
    if (hasMessage) {
      current.notification = true; // shows the icon for new messages
      events.emit('messagesReceived');
    }
    for (const notice of incoming.notices) events.emit('notice', { ...notice, canWait: true });
    const isStartedByUser = !!run.userRequestMode;
    if (haveAssignmentsChanged && !isStartedByUser) events.emit('assignmentsChanged');
  };
}
