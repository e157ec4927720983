import type { Diary } from '#database/rows';
import { hasListItem } from '#session/codes';
import { current } from '#session/current';

/** Whether a list of codes, names or ids holds this one as a whole: "AB" is not "ABC", and nobody is in every list. */
export const hasName = (list: string, one = ''): boolean =>
  !!one.trim() && hasListItem(list.toUpperCase().replaceAll(';', ','), one.toUpperCase());

/** Whether an entry is assigned to the user, or has him in its crew by his code or his diary name. */
export function isAssignedToUser(
  { ddassigned, ddlabact }: Pick<Diary, 'ddassigned' | 'ddlabact'>,
  { ccode, cdiaryname }: Pick<typeof current.user, 'ccode' | 'cdiaryname'> = current.user,
): boolean {
  return hasName(ddassigned, ccode) || hasName(ddlabact, ccode) || hasName(ddlabact, cdiaryname);
}
