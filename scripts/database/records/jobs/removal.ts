import { getByUser } from './removalByUser';
import { removalTable } from './removalTable';
import { deleteJob, deleteJobs, getNewJobs, getSyncJobs, isNew } from './removalUpkeep';

/** The jobs. Every other job table points to one by its number. */
export const removal = {
  ...removalTable,
  getByUser,
  getNewJobs,
  isNew,
  deleteJobs,
  getSyncJobs,
  // Offered by name; the app itself has no caller.
  deleteJob,
};
