import { database } from '#database/database';
import type { Statement } from '#device/sql/sql';
import type { IncomingRows } from '../receiving/incoming';
import { isBlankOrTemporary } from '../receiving/keys';
import type { SyncRun } from '../run/run';
import type { ColumnEdit } from './pendingEdits';

/*
 * The working hours of a crew are stored twice: for each person or vehicle (table `Remcost`), and for the whole
 * appointment of the diary (table `Diary`). If nobody has entered times for the appointment, the app copies those of a
 * person. Meanwhile, the office may move the appointment to another job or day.
 */

type ValuesByColumn = Readonly<Record<string, string>>;

/** The columns with the start, the finish, the breaks and the worked hours of a person or vehicle. */
const workingTimeColumns = ['rcstart', 'rcfinish', 'rcbreaks', 'rcact'];

/**
 * Decides what happens to the hours of a person if the office has moved them to another day, while somebody has entered
 * hours on this device. The person has worked on the old day and for the old customer, so the hours stay there. Returns
 * the day and the job to keep, or an empty object if the office's day counts.
 */
export function getWorkDayToKeep(
  table: string,
  local: ValuesByColumn,
  received: ValuesByColumn,
  editedColumns: ReadonlySet<string>,
): ValuesByColumn {
  if (table !== 'Remcost') return {};
  const { rcdate = '', rcdateiso = '', rpidnumber = '' } = local; // the local day in two formats, and the job
  const receivedDay = received.rcdateiso;
  const isDayEdited = editedColumns.has('rcdateiso');
  const isMovedByOffice = receivedDay && rcdateiso && receivedDay !== rcdateiso && !isDayEdited;
  const hasEnteredHours = workingTimeColumns.some((column) => editedColumns.has(column) && local[column]);
  return isMovedByOffice && hasEnteredHours ? { rcdate, rcdateiso, rpidnumber } : {};
}

/**
 * Returns the IDs of the received appointments whose finish time nobody has entered: a colleague's app has copied it
 * from the hours of a crew member. Such an appointment is recognised by a crew member with the same finish time.
 *
 * But if this device has another finish time for a crew member, the colleague may have entered the finish of the
 * appointment after all: they have entered 16:00 for the whole crew, and the app has copied it to each person. Such an
 * appointment is left out.
 */
export async function findAppointmentsWithFinishFromCrew(
  { db }: SyncRun,
  { Diary: appointments = [], Remcost: personHours = [] }: IncomingRows['rowsToStore'],
): Promise<Set<unknown>> {
  const finishByAppointment = new Map(appointments.map(({ ddid: id, ddfinish: finish }) => [id, finish]));
  const hoursWithSameFinish = personHours.filter(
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
 * Decides whether a colleague's times replace the local times of an appointment, if the app has copied the local ones
 * from the hours of a crew member. Usually they do, because nobody has entered the local times.
 *
 * But in two cases, the local times count as entered by the user, and therefore stay: if the colleague's times were
 * only copied as well, or if the local ones have replaced earlier times.
 */
export function protectCopiedTimesIfNeeded(edits: Map<string, ColumnEdit>, areRemoteTimesCopied: boolean): void {
  // The start, the breaks, the finish and the worked hours of the appointment.
  for (const column of ['ddtime', 'ddbreak', 'ddfinish', 'ddhoursact']) {
    const { valueOrigin, ...enteredEdit } = edits.get(column) ?? { baseAndSentValues: [], sentAt: '' };
    const hasReplacedTime = Number(enteredEdit.baseAndSentValues[0] ?? '') !== 0;
    // "filled" means that the app has filled in the column.
    const isCopied = valueOrigin === 'filled';
    if (isCopied && (areRemoteTimesCopied || hasReplacedTime)) edits.set(column, enteredEdit);
  }
}

/**
 * Moves the hours that a crew has entered on this device to another job, if the office has moved their appointment to
 * that job. Only hours that the server doesn't have yet are moved, and none if the appointment is now on another day.
 *
 * The pending changes in the change log (`Sync`) get the new job as well. Otherwise they would be lost when the old job
 * is removed from the device. Run these statements after the received rows are stored.
 */
export function prepareMoveToNewJob({ rowsToStore: { Diary = [], Remcost = [] } }: IncomingRows): Statement[] {
  const appointmentIds = new Set(
    [...Diary, ...Remcost].flatMap(({ ddid: appointmentId }) =>
      isBlankOrTemporary(appointmentId) ? [] : appointmentId,
    ),
  );
  if (!appointmentIds.size) return [];
  const values = [JSON.stringify([...appointmentIds])];
  // The columns are `ddid` (the appointment), `rpidnumber` and `sfk` (the job), and `sid` (the changed row).
  const isOfReceivedAppointment = 'ddid IN (SELECT value FROM json_each(?))';
  const isOnSameDay = "(rcdateiso IN ('', dddateiso) OR dddateiso = '')";
  const isNewRow = `Remcost.tableID IN
    (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = 'Remcost' AND sstatus = 'A')`;
  const moveNewHours = {
    sql: `UPDATE Remcost SET rpidnumber = Diary.rpidnumber FROM Diary
      WHERE Diary.ddid = Remcost.ddid AND Diary.rpidnumber != '' AND ${isOnSameDay}
      AND rctype IN ('Labour', 'Vehicle') AND Remcost.${isOfReceivedAppointment} AND ${isNewRow}`,
    values,
  };
  const movePendingChanges = ['Diary', 'Remcost'].map((table) => ({
    sql: `UPDATE Sync SET sfk = rpidnumber FROM ${table} AS moved WHERE stable = '${table}' AND sstatus != 'D'
      AND moved.tableID = CAST(sid AS INTEGER) AND rpidnumber != '' AND ${isOfReceivedAppointment}`,
    values,
  }));
  return [moveNewHours, ...movePendingChanges];
}
