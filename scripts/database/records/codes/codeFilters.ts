import type { Code, Remcost } from '#database/rows';
import { isParameterOn, isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { omitBlank } from '../base/filter';
import { codeTable } from './codeTable';

type Codes = Partial<Code>;

export const splitList = (list: string | undefined): string[] => (list ? list.split(',') : []);

/** An empty list speaks of everything. */
export const isAllowed = (list: string | undefined, item: string): boolean => !list || splitList(list).includes(item);

export function isForCurrentJobType({ cdomtypes, cextypes }: Codes): boolean {
  const { rtype } = current.removal;
  return isAllowed(cdomtypes, rtype) && !splitList(cextypes).includes(rtype);
}

const kinds = {
  type: (row: Codes) => !isParameterOn('ComboFilter') || isForCurrentJobType(row),
  branch: (row: Codes) => isAllowed(row.cbranch, current.removal.rbrch),
  /** Job items rather than codes: those of the current diary entry. */
  diary: (row: Partial<Remcost>) => ['', '0', row.ddid].includes(current.diary.ddid),
};

/** Those of the rows at hand that suit the current job or diary entry, as a new list. */
export function codeFilter<R extends object>(kind: keyof typeof kinds | (string & {}), rows: readonly R[]): R[] {
  const suits = Object.hasOwn(kinds, kind) ? kinds[kind as keyof typeof kinds] : undefined;
  return rows.filter((row) => !suits || suits(row));
}

const lower = (text: string | undefined): string => (text ?? '').toLowerCase();
const lists = (list: string | undefined, item: string): boolean => !list || splitList(lower(list)).includes(item);

function isOfBranch({ ctype, cbranch, cshowbrch }: Codes, branch: string): boolean {
  const isHome = !cbranch || lower(cbranch) === branch;
  return isHome || (lower(ctype) !== 'location' && lists(cshowbrch, branch));
}

function isOfType({ ctype, cshowcc, cdomtypes }: Codes, type: string): boolean {
  if (!lists(cshowcc, type)) return false;
  return lower(ctype) === 'dom type' || lists(cdomtypes, type) || lower(cdomtypes).split(' ').includes(type);
}

/** The rows meant for the current job's branch and type, or for the user's branch while there is no job. */
export function branchFilter<R extends Codes>(rows: readonly R[] = []): R[] {
  if (!isSettingOn('BranchFilter')) return [...rows];
  const { rnumber, rbrch, rtype } = current.removal;
  const branch = lower(rnumber ? rbrch : current.user.cbranch);
  const type = rnumber ? lower(rtype) : '';
  return rows.filter((row) => {
    if (branch && !isOfBranch(row, branch)) return false;
    const isBranchOnly = branch && lower(row.ctype) === 'location';
    return !type || isBranchOnly || isOfType(row, type);
  });
}

async function permitted(kind: string, allowed: string | undefined) {
  const rows = await codeTable.getByType(kind);
  return rows.filter(({ ccode }) => lists(allowed, lower(ccode)));
}

/** What a user may see is listed on his own code. */
export const getSecureBranches = (user: Codes) => permitted('Branch', user.cbranchread);
export const getSecureTypes = (user: Codes) => permitted('Dom Type', user.cccread);

/** The codes that a job can be given, on demand only those offered for the current job's branch and type. */
export function getResources(type?: string, byJob = false) {
  const { rbrchdisplay, rbrch, rtype } = current.removal;
  const limits = byJob ? omitBlank({ showbranchopt: rbrchdisplay || rbrch, showccopt: rtype }) : {};
  return codeTable.get({ type: type || 'Packing,Vehicle,Labour', ...limits });
}
