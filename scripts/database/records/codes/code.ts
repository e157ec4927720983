import { branchFilter, codeFilter, getResources, getSecureBranches, getSecureTypes } from './codeFilters';
import { codeTable } from './codeTable';
import { deleteCodes, preserveSettings, updateObject } from './codeUpkeep';

/**
 * The reference data of the company, which the office maintains. This one table has the settings, staff, menus, pick
 * lists, questions, the catalogue and so on. The column `ctype` distinguishes them.
 */
export const code = {
  ...codeTable,
  codeFilter,
  branchFilter, // by the branch and the type of the job
  getSecureBranches, // the branches that the user may see
  getSecureTypes, // the types of jobs that the user may see
  getResources,
  // Public API. The app itself doesn't use these.
  deleteCodes,
  preserveSettings,
  updateObject,
};
