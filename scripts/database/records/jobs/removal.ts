import { getByUser } from './removalByUser';
import { removalTable } from './removalTable';
import { deleteJob, deleteJobs, getNewJobs, getSyncJobs, isNew } from './removalUpkeep';

/** The jobs. Every other job table points to one by its number. */
export const removal = {
  ...removalTable,
  getByUser,
  getNewJobs,
  isNew,
  deleteJob,
  deleteJobs,
  getSyncJobs,
};
