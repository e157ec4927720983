import { branchFilter, codeFilter, getResources, readPermittedBranches, readPermittedJobTypes } from './codeFilters';
import { codeTable } from './codeTable';
import { deleteCodes, preserveSettings, updateObject } from './codeUpkeep';

/** The reference data: settings, staff, menus, pick lists, questions, the catalogue and so on. `ctype` says which. */
export const code = {
  ...codeTable,
  codeFilter,
  branchFilter,
  getSecureBranches: readPermittedBranches,
  getSecureTypes: readPermittedJobTypes,
  getResources,
  // The app doesn't use these functions yet. Keep them and their names.
  deleteCodes,
  preserveSettings,
  updateObject,
};
