import type { DiaryEntry } from '#database/rows';
import { hasListItem } from '#session/codes';
import { current } from '#session/current';

/**
 * Whether a list of codes, names or IDs, such as "JS,KB", contains `name`, regardless of upper and lower case. Only
 * whole names count: "J" isn't in this list. An empty name is in no list.
 */
export const listContains = (list: string, name = ''): boolean =>
  !!name.trim() && hasListItem(list.toUpperCase().replaceAll(';', ','), name.toUpperCase());

/**
 * Whether a diary entry is assigned to the user, or lists the user as a member of its crew. The crew list has codes,
 * such as "JS", or names.
 */
export function isAssignedToUser(
  { ddassigned: assignees, ddlabact: crew }: Pick<DiaryEntry, 'ddassigned' | 'ddlabact'>,
  { ccode: userCode, cdiaryname: userName }: Pick<typeof current.user, 'ccode' | 'cdiaryname'> = current.user,
): boolean {
  return listContains(assignees, userCode) || listContains(crew, userCode) || listContains(crew, userName);
}
