/*
 * Answers requests for codes out of the books, and those about one user's settings or password
 * through the staff. The codes are only read here; a reset or a new password is left to the staff.
 */
import { changedSince, toSend } from '../changedSince';
import { logos } from '../company/logo';
import type { Cells } from '../company/table';
import type { Answer } from './answer';

/**
 * An update filters entries, which still hold deleted rows; the full load takes rows, which leave
 * them out.
 */
export const codeSync: Answer = ({ books }, { fields }) => {
  if (fields.LastSync) return { Code: toSend('Code', books.entries('Code').filter(changedSince(fields.LastSync))) };
  return { Code: books.rows('Code'), Language: books.rows('Language'), GetFile: logos };
};

/**
 * The settings are forgotten first, so that the codes in the reply are those after the reset.
 */
export const userSync: Answer = ({ staff }, { user, fields }) => {
  if (fields.ResetDefaults === 'Y') staff.forgetSettings(user);
  return { Code: staff.ownCodes(user) };
};

const PAGE = 510;

/** Locations may be many and come in pages; of the objects only the one that was named. */
export const getCode: Answer = ({ books }, { fields: { CodeType: type, Code: code = '', PageIndex: page } }) => {
  const rows = books.rows('Code').filter(({ ctype }) => ctype === type);
  const wanted = code.toUpperCase();
  if (type === 'Object') return { Code: rows.filter(({ ccode }) => ccode?.toUpperCase() === wanted) };
  const found = rows.filter(({ ccode = '', cdesc = '' }) => `${ccode} ${cdesc}`.toUpperCase().includes(wanted));
  // PageIndex "2" gives the rows from 1020 up to 1529, counted from 0; without one the first page
  // is meant.
  const first = type === 'Location' ? Number(page || 0) * PAGE : 0;
  return { Code: type === 'Location' ? found.slice(first, first + PAGE) : found };
};

export const changePassword: Answer = ({ staff }, { user, fields }) => {
  const reason = staff.changePassword(user, fields.OldPassword ?? '', fields.NewPassword ?? '');
  const outcome: Cells = reason ? { etype: 'false', edetails: reason } : { etype: 'true' };
  return { Event: [outcome] };
};
