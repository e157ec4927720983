import type { OfficeRow } from '../company/createRows';
import { logos } from '../company/logo';
import { createReplyRows, createUpdateFilter } from '../replyRows';
import type { OperationHandler } from './operationHandler';

/** A new device has no `LastSync`, and receives everything. */
export const codeSync: OperationHandler = ({ database }, { fields }) => {
  if (fields.LastSync)
    return { Code: createReplyRows('Code', database.storedRows('Code').filter(createUpdateFilter(fields.LastSync))) };
  return { Code: database.rows('Code'), Language: database.rows('Language'), GetFile: logos };
};

export const userSync: OperationHandler = ({ staff }, { user, fields }) => {
  if (fields.ResetDefaults === 'Y') staff.deleteSettings(user);
  return { Code: staff.menusAndSettingsOf(user) };
};

/** The app knows this number, and requests further pages until one has fewer rows. */
const PAGE_SIZE = 510;

/** There may be thousands of locations in a warehouse, so these are returned in pages. */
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

/** The app expects an event of the type "true" or "false". */
export const changePassword: OperationHandler = ({ staff }, { user, fields }) => {
  const error = staff.changePassword(user, fields.OldPassword ?? '', fields.NewPassword ?? '');
  const result: OfficeRow = error ? { etype: 'false', edetails: error } : { etype: 'true' };
  return { Event: [result] };
};
