import { getBufferList } from '#session/codes';
import { current } from '#session/current';
import type { CodeRow } from '#session/rows';

/** Whether the office made this layout for the current job's type or branch, or else for the user's branch. */
function isPreferred(code: CodeRow): boolean {
  const { removal, user } = current;
  const branch = removal.rnumber ? removal.rbrch : user.cbranch;
  const type = removal.rnumber ? removal.rtype : '';
  return code.cextypes !== type && (code.cdomtypes === type || code.cbranches === branch);
}

function parse(text?: string): unknown {
  try {
    return JSON.parse(text ?? '');
  } catch {
    return undefined;
  }
}

/**
 * The office's own layout of this name, or else a copy of the defaults. It is data from outside: the names of
 * operations in it have to be looked up in a table of the screen's own.
 */
export function loadCustom<T>(name: string, defaults: T[]): T[] {
  const codes = getBufferList('fennigrowTemplate').filter((code) => code.cdesc === name);
  const text = codes.find(isPreferred)?.ccomments || codes.findLast((code) => !code.cbranches)?.ccomments;
  const layout = parse(text);
  return Array.isArray(layout) ? layout : [...defaults];
}
