import { branchFilter, codeFilter, getResources, readPermittedBranches, readPermittedJobTypes } from './codeFilters';
import { codeTable } from './codeTable';
import { deleteCodes, preserveSettings, updateObject } from './codeUpkeep';

/**
 * The reference data of the company, which the office maintains in the table `Code`. This one table has the settings,
 * staff, menus, pick lists, questions, the catalogue and so on. The column `ctype` distinguishes them.
 */
export const code = {
  ...codeTable,
  codeFilter, // by the type of the job, its branch or the diary entry
  branchFilter, // by the branch and the type of the job
  getSecureBranches: readPermittedBranches,
  getSecureTypes: readPermittedJobTypes,
  getResources, // materials, vehicles and people that can be added to a job
  // The app doesn't use these functions yet. Keep them and their names.
  deleteCodes,
  preserveSettings,
  updateObject,
};
