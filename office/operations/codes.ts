import type { OfficeRow } from '../company/createRows';
import { logos } from '../company/logo';
import { changedSinceFilter, createReplyRows } from '../replyRows';
import type { OperationHandler } from './operationHandler';

export const codeSync: OperationHandler = ({ database }, { fields }) => {
  if (fields.LastSync)
    return { Code: createReplyRows('Code', database.storedRows('Code').filter(changedSinceFilter(fields.LastSync))) };
  return { Code: database.rows('Code'), Language: database.rows('Language'), GetFile: logos };
};

export const userSync: OperationHandler = ({ staff }, { user, fields }) => {
  if (fields.ResetDefaults === 'Y') staff.deleteSettings(user);
  return { Code: staff.menusAndSettingsOf(user) };
};

const PAGE = 510;

/** Locations may be many and come in pages; of the objects only the one that was named. */
export const getCode: OperationHandler = (
  { database },
  { fields: { CodeType: type, Code: code = '', PageIndex: page } },
) => {
  const rows = database.rows('Code').filter(({ ctype }) => ctype === type);
  const wanted = code.toUpperCase();
  if (type === 'Object') return { Code: rows.filter(({ ccode }) => ccode?.toUpperCase() === wanted) };
  const found = rows.filter(({ ccode = '', cdesc = '' }) => `${ccode} ${cdesc}`.toUpperCase().includes(wanted));
  const first = type === 'Location' ? Number(page || 0) * PAGE : 0;
  return { Code: type === 'Location' ? found.slice(first, first + PAGE) : found };
};

export const changePassword: OperationHandler = ({ staff }, { user, fields }) => {
  const reason = staff.changePassword(user, fields.OldPassword ?? '', fields.NewPassword ?? '');
  const outcome: OfficeRow = reason ? { etype: 'false', edetails: reason } : { etype: 'true' };
  return { Event: [outcome] };
};
