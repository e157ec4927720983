import { branchFilter, codeFilter, getResources, getSecureBranches, getSecureTypes } from './codeFilters';
import { codeTable } from './codeTable';
import { deleteCodes, preserveSettings, updateObject } from './codeUpkeep';

/**
 * The codes of the office. This one table has everything that it configures: settings, staff, menus, catalogues, lists
 * and so on.
 */
export const code = {
  ...codeTable,
  codeFilter,
  branchFilter,
  getSecureBranches,
  getSecureTypes,
  getResources,
  // The app doesn't call these. They are available to others by name.
  deleteCodes,
  preserveSettings,
  updateObject,
};
