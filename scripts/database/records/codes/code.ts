import { branchFilter, codeFilter, getResources, getSecureBranches, getSecureTypes } from './codeFilters';
import { codeTable } from './codeTable';
import { deleteCodes, preserveSettings, updateObject } from './codeUpkeep';

/** What the office configures: settings, staff, menus, catalogues, lists … all in one table. */
export const code = {
  ...codeTable,
  codeFilter,
  branchFilter,
  getSecureBranches,
  getSecureTypes,
  getResources,
  // Offered by name; the app itself has no caller.
  deleteCodes,
  preserveSettings,
  updateObject,
};
