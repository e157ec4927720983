import type { JobLine, ReferenceData } from '#database/rows';
import { isParameterOn, isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { omitBlank } from '../base/filter';
import { codeTable } from './codeTable';

/*
 * The office can limit the rows of its reference data, such as a material or a destination, to some branches and types
 * of jobs. These functions return the rows that suit the current job or the user.
 */

type PartialCode = Partial<ReferenceData>;

export const splitList = (list: string | undefined): string[] => (list ? list.split(',') : []);

/** An empty list allows everything. */
export const isAllowed = (list: string | undefined, item: string): boolean => !list || splitList(list).includes(item);

export function isForCurrentJobType({ cdomtypes: allowedTypes, cextypes: excludedTypes }: PartialCode): boolean {
  const { rtype: jobType } = current.removal;
  return isAllowed(allowedTypes, jobType) && !splitList(excludedTypes).includes(jobType);
}

const filters = {
  type: (code: PartialCode) => !isParameterOn('ComboFilter') || isForCurrentJobType(code),
  branch: ({ cbranch: branches }: PartialCode) => isAllowed(branches, current.removal.rbrch),
  /** For the lines of a job, and not for reference data. Without a current diary entry, all lines suit. */
  diary: ({ ddid: entryId }: Partial<JobLine>) => ['', '0', entryId].includes(current.diary.ddid),
};

/** An unknown kind of filter returns all rows. */
export function codeFilter<R extends object>(kind: keyof typeof filters | (string & {}), rows: readonly R[]): R[] {
  const isSuitable = Object.hasOwn(filters, kind) ? filters[kind as keyof typeof filters] : undefined;
  return rows.filter((row) => !isSuitable || isSuitable(row));
}

const toLowerCase = (text: string | undefined): string => (text ?? '').toLowerCase();

/** The item has to be in lower case. */
const isAllowedInAnyCase = (list: string | undefined, item: string): boolean =>
  !list || splitList(toLowerCase(list)).includes(item);

/** Locations are only shown in their own branch. */
function isForBranch({ ctype, cbranch: ownBranch, cshowbrch: otherBranches }: PartialCode, branch: string): boolean {
  const isOwnBranch = !ownBranch || toLowerCase(ownBranch) === branch;
  return isOwnBranch || (toLowerCase(ctype) !== 'location' && isAllowedInAnyCase(otherBranches, branch));
}

function isForJobType({ ctype, cshowcc: listedForTypes, cdomtypes: allowedTypes }: PartialCode, jobType: string) {
  if (!isAllowedInAnyCase(listedForTypes, jobType)) return false;
  // The types of jobs are reference data themselves. Their own list of types means something else.
  const isJobTypeItself = toLowerCase(ctype) === 'dom type';
  // Some offices separate the types with spaces.
  return (
    isJobTypeItself ||
    isAllowedInAnyCase(allowedTypes, jobType) ||
    toLowerCase(allowedTypes).split(' ').includes(jobType)
  );
}

/** Returns the rows for the branch and type of the current job or, if there is none, for the user's branch. */
export function branchFilter<R extends PartialCode>(referenceRows: readonly R[] = []): R[] {
  if (!isSettingOn('BranchFilter')) return [...referenceRows];
  const { rnumber: jobNumber, rbrch: branchOfJob, rtype: typeOfJob } = current.removal;
  const branch = toLowerCase(jobNumber ? branchOfJob : current.user.cbranch);
  const jobType = jobNumber ? toLowerCase(typeOfJob) : '';
  return referenceRows.filter((code) => {
    if (branch && !isForBranch(code, branch)) return false;
    const isLocationOfBranch = branch && toLowerCase(code.ctype) === 'location';
    return !jobType || isLocationOfBranch || isForJobType(code, jobType);
  });
}

async function readPermittedCodes(codeType: string, permittedCodes: string | undefined) {
  const codes = await codeTable.getByType(codeType);
  return codes.filter(({ ccode }) => isAllowedInAnyCase(permittedCodes, toLowerCase(ccode)));
}

export const readPermittedBranches = ({ cbranchread: permittedBranches }: PartialCode) =>
  readPermittedCodes('Branch', permittedBranches);

export const readPermittedJobTypes = ({ cccread: permittedTypes }: PartialCode) =>
  readPermittedCodes('Dom Type', permittedTypes);

/**
 * By default, returns materials, vehicles and people. With `isForCurrentJob`, leaves out those that are only for other
 * branches or types of jobs.
 */
export function getResources(type?: string, isForCurrentJob = false) {
  const { rbrchdisplay: branchForResources, rbrch: branchOfJob, rtype: jobType } = current.removal;
  const limits = isForCurrentJob
    ? omitBlank({ showbranchopt: branchForResources || branchOfJob, showccopt: jobType })
    : {};
  return codeTable.get({ type: type || 'Packing,Vehicle,Labour', ...limits });
}
