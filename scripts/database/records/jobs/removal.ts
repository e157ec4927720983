import { type Column, database } from '#database/database';
import { columnOf } from '#database/map/columns';
import type { SelectedRow } from '../base/record';
import { type RemovalFilter, removalTable } from './removalTable';
import { deleteJob, deleteJobs, getNewJobs, getSyncJobs, isNeverSent } from './removalUpkeep';

/** The diaries that make an entry a visit: operations, appointments, sales and warehouse. */
const isVisit = ['o', 'a', 's', 'w'].map((letter) => `dddiary LIKE '%${letter}%'`).join(' OR ');

/** The job's sales representative, or whoever one of its visits in the range is assigned or allocated to. */
const isOnVisit = `EXISTS (
  SELECT 1 FROM Diary
  WHERE rpidnumber = rnumber AND dddateiso >= ? AND dddateiso <= ? AND (${isVisit})
    AND (rsalesrep = ? OR ddassigned = ?
      OR ddid IN (SELECT allocated.ddid FROM Remcost allocated WHERE allocated.inid = ? AND allocated.ddid <> '')))`;

const lastDay = '9999-12-31';

/** The jobs of the filter's user in its range of dates; every job without a range. */
async function getByUser<C extends Column<'Removal'> = Column<'Removal'>>(
  { rep, inid, start, end }: RemovalFilter,
  { fields }: { fields?: readonly C[] } = {},
): Promise<SelectedRow<'Removal', C>[]> {
  if (!start && !end) return removalTable.get({}, { fields });
  const user = String(rep ?? '');
  const columns = fields?.map((field) => columnOf('Removal', field)).join(', ') ?? '*';
  return database.qp({
    query: `SELECT DISTINCT '1' AS groupId, ${columns} FROM Removal
      WHERE ${isOnVisit}`,
    values: [String(start || ''), String(end || lastDay), user, user, inid ? String(inid) : null],
  });
}

/** The jobs. Every other job table points to one by its number. */
export const removal = {
  ...removalTable,
  getByUser,
  getNewJobs,
  isNeverSent,
  deleteJobs,
  getSyncJobs,
  // Offered by name; the app itself has no caller.
  deleteJob,
};
