import { type Column, database } from '#database/database';
import { columnOf } from '#database/map/columns';
import type { SelectedRow } from '../base/record';
import { type RemovalFilter, removalTable } from './removalTable';
import { deleteJob, deleteJobs, getNewJobs, getSyncJobs, isNeverSent } from './removalUpkeep';

/**
 * Whether a diary entry is an appointment on a job: it is in the diary of operations, appointments, sales or the
 * warehouse.
 */
const isAppointment = ['o', 'a', 's', 'w'].map((letter) => `dddiary LIKE '%${letter}%'`).join(' OR ');

/**
 * Whether a job has an appointment in the range of dates that concerns the user: as the job's sales representative, or
 * because the entry is assigned to them, or because they are booked on it.
 */
const isJobOfUser = `EXISTS (
  SELECT 1 FROM Diary
  WHERE rpidnumber = rnumber AND dddateiso >= ? AND dddateiso <= ? AND (${isAppointment})
    AND (rsalesrep = ? OR ddassigned = ?
      OR ddid IN (SELECT allocated.ddid FROM Remcost allocated WHERE allocated.inid = ? AND allocated.ddid <> '')))`;

const LAST_DATE = '9999-12-31';

/** Reads the jobs on which a user works in a range of dates. Without a range, reads all jobs. */
async function getByUser<C extends Column<'Removal'> = Column<'Removal'>>(
  { rep, inid, start, end }: RemovalFilter,
  { fields }: { fields?: readonly C[] } = {},
): Promise<SelectedRow<'Removal', C>[]> {
  if (!start && !end) return removalTable.get({}, { fields });
  const userCode = String(rep ?? '');
  const columns = fields?.map((field) => columnOf('Removal', field)).join(', ') ?? '*';
  return database.qp({
    query: `SELECT DISTINCT '1' AS groupId, ${columns} FROM Removal
      WHERE ${isJobOfUser}`,
    values: [String(start || ''), String(end || LAST_DATE), userCode, userCode, inid ? String(inid) : null],
  });
}

/** The jobs. The rows of all other tables belong to a job by its number. */
export const removal = {
  ...removalTable,
  getByUser,
  getNewJobs,
  isNeverSent,
  deleteJobs,
  getSyncJobs,
  // The app doesn't call this. It is available to others by name.
  deleteJob,
};
