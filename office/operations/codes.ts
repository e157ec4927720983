import type { OfficeRow } from '../company/createRows';
import { logos } from '../company/logo';
import { createReplyRows, createUpdateFilter } from '../replyRows';
import type { OperationHandler } from './operationHandler';

/**
 * Returns the office's codes, such as settings, menus and pick lists. A new device receives all of them, with the
 * translations and the company's logo. Later it only receives what has changed.
 */
export const codeSync: OperationHandler = ({ database }, { fields }) => {
  if (fields.LastSync)
    return { Code: createReplyRows('Code', database.storedRows('Code').filter(createUpdateFilter(fields.LastSync))) };
  return { Code: database.rows('Code'), Language: database.rows('Language'), GetFile: logos };
};

/**
 * Returns the menus, and the settings with the values that the user has chosen. Deletes these values first if asked to.
 */
export const userSync: OperationHandler = ({ staff }, { user, fields }) => {
  if (fields.ResetDefaults === 'Y') staff.deleteSettings(user);
  return { Code: staff.menusAndSettingsOf(user) };
};

const PAGE_SIZE = 510;

/**
 * Searches the codes of a type, such as "Artist", for a text in code or description. There may be thousands of
 * locations in a warehouse, so these are returned in pages. Objects are only found by their whole code.
 */
export const getCode: OperationHandler = ({ database }, { fields }) => {
  const { CodeType: type, Code: searchText = '', PageIndex: pageIndex } = fields;
  const codes = database.rows('Code').filter(({ ctype }) => ctype === type);
  const upperCaseText = searchText.toUpperCase();
  if (type === 'Object') return { Code: codes.filter(({ ccode }) => ccode?.toUpperCase() === upperCaseText) };
  const matchingCodes = codes.filter(({ ccode = '', cdesc = '' }) =>
    `${ccode} ${cdesc}`.toUpperCase().includes(upperCaseText),
  );
  if (type !== 'Location') return { Code: matchingCodes };
  const start = Number(pageIndex || 0) * PAGE_SIZE;
  return { Code: matchingCodes.slice(start, start + PAGE_SIZE) };
};

/** Changes the user's password. The result is an event of the type "true" or "false", as the app expects it. */
export const changePassword: OperationHandler = ({ staff }, { user, fields }) => {
  const error = staff.changePassword(user, fields.OldPassword ?? '', fields.NewPassword ?? '');
  const result: OfficeRow = error ? { etype: 'false', edetails: error } : { etype: 'true' };
  return { Event: [result] };
};
