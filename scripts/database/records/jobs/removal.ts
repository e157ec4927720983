import { type Column, database } from '#database/database';
import { columnOf } from '#database/map/columns';
import type { SelectedRow } from '../base/record';
import { type RemovalFilter, removalTable } from './removalTable';
import { deleteJob, deleteJobs, getNewJobs, getSyncJobs, isNeverSent } from './removalUpkeep';

/**
 * SQL: whether a diary entry is an appointment on a job. The entry then belongs to the diary of operations (o),
 * appointments (a), sales (s) or the warehouse (w).
 */
const isAppointment = ['o', 'a', 's', 'w'].map((letter) => `dddiary LIKE '%${letter}%'`).join(' OR ');

/**
 * SQL: whether a job has an appointment for the user in a range of dates. The user must be the job's sales
 * representative (`rsalesrep`), or the appointment must be assigned to them (`ddassigned`), or they must be listed in
 * its crew (a row in `Remcost`). The placeholders are the first and last day, the user's code twice, and the user's ID.
 */
const isJobOfUser = `EXISTS (
  SELECT 1 FROM Diary
  WHERE rpidnumber = rnumber AND dddateiso >= ? AND dddateiso <= ? AND (${isAppointment})
    AND (rsalesrep = ? OR ddassigned = ?
      OR ddid IN (SELECT allocated.ddid FROM Remcost allocated WHERE allocated.inid = ? AND allocated.ddid <> '')))`;

const LAST_DATE = '9999-12-31';

/**
 * Reads the jobs on which a user works in a range of dates. `rep` is the user's code, and `inid` is their ID in the
 * crew. Without a range, reads all jobs on the device, also those of other users.
 */
async function getByUser<C extends Column<'Removal'> = Column<'Removal'>>(
  { rep, inid: crewId, start, end }: RemovalFilter,
  { fields }: { fields?: readonly C[] } = {},
): Promise<SelectedRow<'Removal', C>[]> {
  if (!start && !end) return removalTable.get({}, { fields });
  const userCode = String(rep ?? '');
  const columns = fields?.map((field) => columnOf('Removal', field)).join(', ') ?? '*';
  // As in all rows that are read from a table, `groupId` is the same for all jobs. Lists show them in one group.
  return database.qp({
    query: `SELECT DISTINCT '1' AS groupId, ${columns} FROM Removal
      WHERE ${isJobOfUser}`,
    values: [String(start || ''), String(end || LAST_DATE), userCode, userCode, crewId ? String(crewId) : null],
  });
}

/** The jobs, such as house moves ("removals"). Most other tables refer to a job by its number. */
export const removal = {
  ...removalTable,
  getByUser,
  getNewJobs,
  isNeverSent,
  deleteJobs,
  getSyncJobs,
  // The app doesn't use this function yet. Keep it and its name.
  deleteJob,
};
