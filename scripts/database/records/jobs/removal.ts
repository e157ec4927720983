import { type Column, database } from '#database/database';
import { columnOf } from '#database/map/columns';
import type { SelectedRow } from '../base/record';
import { type RemovalFilter, removalTable } from './removalTable';
import { deleteJob, deleteJobs, getNewJobs, getSyncJobs, isNeverSent } from './removalUpkeep';

/** The diaries of operations (o), appointments (a), sales (s) and the warehouse (w) list appointments. */
const isAppointment = ['o', 'a', 's', 'w'].map((letter) => `dddiary LIKE '%${letter}%'`).join(' OR ');

/**
 * The job has an appointment, and the user surveys the job (`rsalesrep`), is assigned to the appointment, or is in its
 * crew (`Remcost`). The placeholders are the first and last day, the user's code twice, and their ID in the crew.
 */
const isJobOfUser = `EXISTS (
  SELECT 1 FROM Diary
  WHERE rpidnumber = rnumber AND dddateiso >= ? AND dddateiso <= ? AND (${isAppointment})
    AND (rsalesrep = ? OR ddassigned = ?
      OR ddid IN (SELECT allocated.ddid FROM Remcost allocated WHERE allocated.inid = ? AND allocated.ddid <> '')))`;

const LAST_DATE = '9999-12-31';

/** Without a range of dates, reads all jobs on the device, also those of other users. */
async function getByUser<C extends Column<'Removal'> = Column<'Removal'>>(
  { rep, inid: crewId, start, end }: RemovalFilter,
  { fields }: { fields?: readonly C[] } = {},
): Promise<SelectedRow<'Removal', C>[]> {
  if (!start && !end) return removalTable.get({}, { fields });
  const userCode = String(rep ?? '');
  const columns = fields?.map((field) => columnOf('Removal', field)).join(', ') ?? '*';
  // All rows that are read from the database have the same `groupId`.
  return database.qp({
    query: `SELECT DISTINCT '1' AS groupId, ${columns} FROM Removal
      WHERE ${isJobOfUser}`,
    values: [String(start || ''), String(end || LAST_DATE), userCode, userCode, crewId ? String(crewId) : null],
  });
}

/** The jobs, such as house moves ("removals"). */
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
