import { database } from '#database/database';
import { baseValueOf, VALUE_ORIGINS } from '#database/writing/loggedChange';
import type { Statement } from '#device/sql/sql';
import type { IncomingRows } from '../receiving/incoming';
import { isBlankOrTemporary } from '../receiving/keys';
import type { SyncRun } from '../run/run';
import type { ColumnEdit } from './pendingEdits';

/*
 * The working hours of a crew are stored twice: for each person or vehicle (table `Remcost`), and for the whole
 * appointment of the diary (table `Diary`). If nobody has entered times for the appointment, the app copies the times
 * of a person. Meanwhile, the office may move the appointment to another job or day.
 */

type ValuesByColumn = Readonly<Record<string, string>>;

/** The columns with the start, the finish, the breaks and the worked hours of a person or vehicle. */
const workingTimeColumns = ['rcstart', 'rcfinish', 'rcbreaks', 'rcact'];

/**
 * Decides on which day and job the hours of a person stay, if the office has moved the person to another day while
 * somebody has entered the hours on this device. For example, Ann has entered 8 hours for Monday, and the office has
 * moved her to Tuesday. She has worked on Monday and for that customer, so her hours stay there.
 *
 * Returns the day and the job to keep, or an empty object if the office's day counts.
 */
export function getWorkDayToKeep(
  table: string,
  local: ValuesByColumn,
  receivedRow: ValuesByColumn,
  editedColumns: ReadonlySet<string>,
): ValuesByColumn {
  if (table !== 'Remcost') return {}; // the table with the working hours
  const { rcdate = '', rcdateiso = '', rpidnumber = '' } = local; // the local day in two formats, and the job
  const receivedDay = receivedRow.rcdateiso;
  const isDayEdited = editedColumns.has('rcdateiso');
  const isMovedByOffice = receivedDay && rcdateiso && receivedDay !== rcdateiso && !isDayEdited;
  const hasEnteredHours = workingTimeColumns.some((column) => editedColumns.has(column) && local[column]);
  return isMovedByOffice && hasEnteredHours ? { rcdate, rcdateiso, rpidnumber } : {};
}

/**
 * If nobody enters the finish of an appointment, the app copies the finish of a crew member. Returns the server keys of
 * the received appointments whose finish is such a copy. A finish counts as a copy if a received crew member has the
 * same finish.
 *
 * But the app may also have copied the finish in the other direction: a colleague has entered 16:00 for the whole
 * appointment, and the app has filled in 16:00 for each crew member. This is likely if a crew member has another finish
 * on this device. So such an appointment is left out.
 */
export async function findAppointmentsWithFinishFromCrew(
  { db }: SyncRun,
  { Diary: receivedAppointments = [], Remcost: receivedHours = [] }: IncomingRows['rowsToStore'],
): Promise<Set<unknown>> {
  const finishByAppointment = new Map(receivedAppointments.map(({ ddid: id, ddfinish: finish }) => [id, finish]));
  const hoursWithSameFinish = receivedHours.filter(
    ({ ddid: appointmentId, rcfinish: finish }) => finish && finishByAppointment.get(appointmentId) === finish,
  );
  const rowIds = hoursWithSameFinish.flatMap(({ tableID }) => Number(tableID) || []);
  const conditions = [{ name: 'tableID', op: 'in', val: rowIds }] as const;
  const storedHours = await database.q({ table: 'Remcost', conditions, db });
  const appointmentIds = new Set<unknown>(hoursWithSameFinish.map(({ ddid: appointmentId }) => appointmentId));
  for (const { ddid: appointmentId, rcfinish: localFinish } of storedHours) {
    if (localFinish && localFinish !== finishByAppointment.get(appointmentId)) appointmentIds.delete(appointmentId);
  }
  return appointmentIds;
}

/**
 * If nobody has entered the times of an appointment, the app copies them from the hours of a crew member. In a merge, a
 * colleague's times usually replace such copies.
 *
 * But in two cases, the copies have to stay: if the colleague's times were only copied as well
 * (`areRemoteTimesCopied`), or if the copies have replaced earlier times. For these cases, this function changes the
 * edits so that the copied times count as entered by the user.
 */
export function protectCopiedTimesIfNeeded(edits: Map<string, ColumnEdit>, areRemoteTimesCopied: boolean): void {
  // The start, the breaks, the finish and the worked hours of the appointment.
  for (const column of ['ddtime', 'ddbreak', 'ddfinish', 'ddhoursact']) {
    const { valueOrigin, ...enteredEdit } = edits.get(column) ?? { baseAndSentValues: [], sentAt: '' };
    const hasReplacedTime = Number(baseValueOf(enteredEdit.baseAndSentValues) ?? '') !== 0;
    const isCopied = valueOrigin === VALUE_ORIGINS.filledIn;
    // Without a `valueOrigin`, the time counts as entered by the user.
    if (isCopied && (areRemoteTimesCopied || hasReplacedTime)) edits.set(column, enteredEdit);
  }
}

/**
 * Prepares the move of hours that are new on this device to the jobs of their appointments. Hours of another day than
 * the appointment stay.
 */
function prepareMoveOfNewHours(appointmentIds: string): Statement {
  // `ddid` is the appointment, `dddateiso` its day, `rcdateiso` the day of the hours, and `rpidnumber` the job. In the
  // change log (`Sync`), `sid` is the changed row, and the status "A" means that it is new.
  const sameDayCondition = "(rcdateiso IN ('', dddateiso) OR dddateiso = '')";
  const newRowCondition = `Remcost.tableID IN
    (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = 'Remcost' AND sstatus = 'A')`;
  return {
    sql: `UPDATE Remcost SET rpidnumber = Diary.rpidnumber FROM Diary
      WHERE Diary.ddid = Remcost.ddid AND Diary.rpidnumber != '' AND ${sameDayCondition}
      AND rctype IN ('Labour', 'Vehicle') AND Remcost.ddid IN (SELECT value FROM json_each(?)) AND ${newRowCondition}`,
    values: [appointmentIds],
  };
}

/**
 * Gives the pending changes of appointments or hours the job to which their rows belong now. Otherwise the changes
 * would be lost when the old job is removed from the device.
 */
const preparePendingChangesForNewJob = (table: 'Diary' | 'Remcost', appointmentIds: string): Statement => ({
  // In the change log (`Sync`), `sid` is the changed row and `sfk` its job. `ddid` is the appointment.
  sql: `UPDATE Sync SET sfk = rpidnumber FROM ${table} AS moved WHERE stable = '${table}' AND sstatus != 'D'
      AND moved.tableID = CAST(sid AS INTEGER) AND rpidnumber != '' AND ddid IN (SELECT value FROM json_each(?))`,
  values: [appointmentIds],
});

/**
 * Moves the hours that a crew has entered on this device to another job, if the office has moved their appointment to
 * that job. Only hours that the server doesn't have yet are moved, and none if the appointment is now on another day.
 *
 * The pending changes in the change log get the new job as well. Run these statements after the received rows are
 * stored.
 */
export function prepareMoveToNewJob({
  rowsToStore: { Diary: appointments = [], Remcost: workingHours = [] },
}: IncomingRows): Statement[] {
  const appointmentIds = new Set(
    [...appointments, ...workingHours].flatMap(({ ddid: appointmentId }) =>
      isBlankOrTemporary(appointmentId) ? [] : appointmentId,
    ),
  );
  if (!appointmentIds.size) return [];
  const idsAsJson = JSON.stringify([...appointmentIds]);
  return [
    prepareMoveOfNewHours(idsAsJson),
    preparePendingChangesForNewJob('Diary', idsAsJson),
    preparePendingChangesForNewJob('Remcost', idsAsJson),
  ];
}
