import type { Code, Remcost } from '#database/rows';
import { isParameterOn, isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { omitBlank } from '../base/filter';
import { codeTable } from './codeTable';

type PartialCode = Partial<Code>;

export const splitList = (list: string | undefined): string[] => (list ? list.split(',') : []);

/** Whether a list contains the item. An empty list allows everything. */
export const isAllowed = (list: string | undefined, item: string): boolean => !list || splitList(list).includes(item);

/** Whether a code is meant for the type of the current job. */
export function isForCurrentJobType({ cdomtypes: allowedTypes, cextypes: excludedTypes }: PartialCode): boolean {
  const { rtype: jobType } = current.removal;
  return isAllowed(allowedTypes, jobType) && !splitList(excludedTypes).includes(jobType);
}

const filters = {
  type: (code: PartialCode) => !isParameterOn('ComboFilter') || isForCurrentJobType(code),
  branch: (code: PartialCode) => isAllowed(code.cbranch, current.removal.rbrch),
  /** For the lines of a job, and not for codes: finds those of the current diary entry. */
  diary: (line: Partial<Remcost>) => ['', '0', line.ddid].includes(current.diary.ddid),
};

/** Returns the rows that suit the current job or diary entry. An unknown kind of filter returns all of them. */
export function codeFilter<R extends object>(kind: keyof typeof filters | (string & {}), rows: readonly R[]): R[] {
  const isSuitable = Object.hasOwn(filters, kind) ? filters[kind as keyof typeof filters] : undefined;
  return rows.filter((row) => !isSuitable || isSuitable(row));
}

const toLowerCase = (text: string | undefined): string => (text ?? '').toLowerCase();

/** Whether a list in any case contains the item, which has to be in lower case. An empty list allows everything. */
const isAllowedInAnyCase = (list: string | undefined, item: string): boolean =>
  !list || splitList(toLowerCase(list)).includes(item);

/** Whether a code belongs to the branch or is also shown there. Locations are only shown in their own branch. */
function isForBranch({ ctype, cbranch, cshowbrch: otherBranches }: PartialCode, branch: string): boolean {
  const isOwnBranch = !cbranch || toLowerCase(cbranch) === branch;
  return isOwnBranch || (toLowerCase(ctype) !== 'location' && isAllowedInAnyCase(otherBranches, branch));
}

function isForJobType({ ctype, cshowcc, cdomtypes }: PartialCode, jobType: string): boolean {
  if (!isAllowedInAnyCase(cshowcc, jobType)) return false;
  // Job types are codes themselves. Their own list of types means something else.
  const isJobTypeItself = toLowerCase(ctype) === 'dom type';
  // Some offices separate the types with spaces.
  return (
    isJobTypeItself || isAllowedInAnyCase(cdomtypes, jobType) || toLowerCase(cdomtypes).split(' ').includes(jobType)
  );
}

/** Returns the codes for the branch and the type of the current job or, if there is no job, for the user's branch. */
export function branchFilter<R extends PartialCode>(codes: readonly R[] = []): R[] {
  if (!isSettingOn('BranchFilter')) return [...codes];
  const { rnumber, rbrch, rtype } = current.removal;
  const branch = toLowerCase(rnumber ? rbrch : current.user.cbranch);
  const jobType = rnumber ? toLowerCase(rtype) : '';
  return codes.filter((code) => {
    if (branch && !isForBranch(code, branch)) return false;
    const isLocationOfBranch = branch && toLowerCase(code.ctype) === 'location';
    return !jobType || isLocationOfBranch || isForJobType(code, jobType);
  });
}

async function readPermittedCodes(codeType: string, permittedCodes: string | undefined) {
  const codes = await codeTable.getByType(codeType);
  return codes.filter(({ ccode }) => isAllowedInAnyCase(permittedCodes, toLowerCase(ccode)));
}

/** Reads the branches that the user may see. They are listed in the user's own code. */
export const getSecureBranches = (user: PartialCode) => readPermittedCodes('Branch', user.cbranchread);

/** Reads the types of jobs that the user may see. */
export const getSecureTypes = (user: PartialCode) => readPermittedCodes('Dom Type', user.cccread);

/**
 * Reads the materials, vehicles and people that can be added to a job. With `isForCurrentJob`, only those for its
 * branch and type are returned.
 */
export function getResources(type?: string, isForCurrentJob = false) {
  const { rbrchdisplay, rbrch, rtype } = current.removal;
  const limits = isForCurrentJob ? omitBlank({ showbranchopt: rbrchdisplay || rbrch, showccopt: rtype }) : {};
  return codeTable.get({ type: type || 'Packing,Vehicle,Labour', ...limits });
}
