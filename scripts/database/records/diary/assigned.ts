import type { DiaryEntry } from '#database/rows';
import { hasListItem } from '#session/codes';
import { current } from '#session/current';

/** Ignores case. Only whole names count: "J" isn't in the list "JS,KB". An empty name is in no list. */
export const listContains = (list: string, name = ''): boolean =>
  !!name.trim() && hasListItem(list.toUpperCase().replaceAll(';', ','), name.toUpperCase());

export function isAssignedToUser(
  { ddassigned: assignees, ddlabact: crew }: Pick<DiaryEntry, 'ddassigned' | 'ddlabact'>,
  { ccode: userCode, cdiaryname: userName }: Pick<typeof current.user, 'ccode' | 'cdiaryname'> = current.user,
): boolean {
  return listContains(assignees, userCode) || listContains(crew, userCode) || listContains(crew, userName);
}
