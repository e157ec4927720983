import type { Diary } from '#database/rows';
import { hasListItem } from '#session/codes';
import { current } from '#session/current';

/**
 * Whether a list of codes, names or ids contains this one, without regard to case. Only whole entries count: "AB" is
 * not in the list "ABC". An empty name is in no list.
 */
export const hasName = (list: string, name = ''): boolean =>
  !!name.trim() && hasListItem(list.toUpperCase().replaceAll(';', ','), name.toUpperCase());

/**
 * Whether a diary entry is assigned to the user, or lists them in its crew by their code or by their name in the diary.
 */
export function isAssignedToUser(
  { ddassigned, ddlabact }: Pick<Diary, 'ddassigned' | 'ddlabact'>,
  { ccode, cdiaryname }: Pick<typeof current.user, 'ccode' | 'cdiaryname'> = current.user,
): boolean {
  return hasName(ddassigned, ccode) || hasName(ddlabact, ccode) || hasName(ddlabact, cdiaryname);
}
