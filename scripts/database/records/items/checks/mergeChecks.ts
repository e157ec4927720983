import type { Remcost } from '#database/rows';
import { columnsOfCheck, MAX_CHECKS, numbersOfChecks, splitCheckNames } from './checkColumns';

/*
 * A three-way merge of a job's checks, such as "Loading,Delivery", and of the results that items have in them. A result
 * belongs to a check by its position in the list. If two devices have changed the list, this file therefore brings the
 * results of both under one list, by the names of the checks.
 */

type Line = Partial<Remcost>;

/** The three sides of a merge: what both started from, this device's version, and the office's. */
export interface MergeVersions<T> {
  base?: T;
  local?: T;
  remote?: T;
}

/** The result of an item in one check, with the person, date, time, location and comment. */
type CheckResult = Record<keyof ReturnType<typeof columnsOfCheck>, string>;

/** The results of an item by the names of the checks. Numbers don't work, because two lists may have another order. */
type ResultsByCheck = ReadonlyMap<string, CheckResult>;

const getResult = (line: Line, checkNumber: number): CheckResult =>
  Object.fromEntries(
    Object.entries(columnsOfCheck(checkNumber)).map(([role, column]) => [role, line[column] ?? '']),
  ) as CheckResult;
const EMPTY_RESULT = getResult({}, 1);

const isSameResult = (a = EMPTY_RESULT, b = EMPTY_RESULT): boolean =>
  Object.values(a).join('\n') === Object.values(b).join('\n');

/**
 * Returns an item's results by the names of the checks. `currentNameOf` gives the new name of a check that was renamed.
 * If two checks have the same name, the first result that isn't empty counts.
 */
export function checkResultsOf(line: Line, currentNameOf = (name: string) => name): ResultsByCheck {
  const results = new Map<string, CheckResult>();
  for (const [index, name] of splitCheckNames(line.rcmarktypeall).map(currentNameOf).entries())
    if (isSameResult(results.get(name))) results.set(name, getResult(line, index + 1));
  return results;
}

/**
 * Whether the check has found the item (Y), or has found that it is missing (M), not delivered (D) or not collected
 * (C).
 */
const hasResult = (results: ResultsByCheck | undefined, checkName: string): boolean =>
  /[YMDC]/.test(results?.get(checkName)?.result ?? '');

/**
 * Returns the old and new names of the checks that were renamed. A check counts as renamed if another name is in its
 * position, the old name is gone, and the list is as long as before.
 */
const findRenamedChecks = (oldNames: readonly string[], newNames: readonly string[]): [string, string][] =>
  oldNames.flatMap((oldName, index) =>
    newNames.length === oldNames.length && !newNames.includes(oldName) && !oldNames.includes(newNames[index]!)
      ? [[oldName, newNames[index]!]]
      : [],
  );

const timestampOf = ({ dateISO, time }: CheckResult): string => `${dateISO} ${time}`;

/**
 * Merges an item's results in one check. If only one side has changed the result, this side counts. If both have, the
 * newer result counts, but a comment is not lost.
 */
function mergeResult(checkName: string, item: MergeVersions<ResultsByCheck>): CheckResult {
  const [base, local, remote] = [item.base, item.local, item.remote].map((results) => results?.get(checkName));
  if (!local || !remote) return local ?? remote ?? EMPTY_RESULT;
  if (isSameResult(local, base)) return remote;
  if (isSameResult(remote, base)) return local;
  const newerResult = timestampOf(remote) > timestampOf(local) ? remote : local;
  const changedLocalComment = local.comment !== base?.comment && local.comment;
  return { ...newerResult, comment: changedLocalComment || remote.comment || local.comment };
}

/** Merges an item's results, and returns them in the columns of these checks. */
export function mergeCheckResults(checkNames: readonly string[], item: MergeVersions<ResultsByCheck>): Line {
  const values = numbersOfChecks(1, MAX_CHECKS).flatMap((checkNumber) => {
    const result = checkNumber > checkNames.length ? EMPTY_RESULT : mergeResult(checkNames[checkNumber - 1]!, item);
    return Object.entries(columnsOfCheck(checkNumber)).map(([role, column]) => [
      column,
      result[role as keyof CheckResult],
    ]);
  });
  return { ...Object.fromEntries(values), rcmarktypeall: checkNames.join(',') };
}

/** Returns a function that gives the current name of a check. If both sides have renamed it, the local name counts. */
function createNameLookup(base: readonly string[], local: readonly string[], remote: readonly string[]) {
  const renamedChecks = [...findRenamedChecks(base, local), ...findRenamedChecks(base, remote)];
  return (name: string): string => {
    const originalName = renamedChecks.find(([, newName]) => newName === name)?.[0] ?? name;
    return renamedChecks.find(([oldName]) => oldName === originalName)?.[1] ?? name;
  };
}

/**
 * Merges a job's list of checks, and brings the results of all its items under the merged list. A check that one side
 * has deleted stays if the other side has worked in it since. If the merged list is too long for a job, checks without
 * results are dropped first. Their names are returned as `surplus`.
 */
export function mergeChecks(lists: Record<keyof MergeVersions<string>, string>, lines: readonly MergeVersions<Line>[]) {
  const [baseNames, localNames, remoteNames] = [lists.base, lists.local, lists.remote].map(splitCheckNames) as [
    string[],
    string[],
    string[],
  ];
  const currentNameOf = createNameLookup(baseNames, localNames, remoteNames);
  const withCurrentNames = (names: string[]) => [...new Set(names.map(currentNameOf))];
  const [base, local, remote] = [baseNames, localNames, remoteNames].map(withCurrentNames) as [
    string[],
    string[],
    string[],
  ];
  const resultsOf = (line?: Line) => line && checkResultsOf(line, currentNameOf);
  const items = lines.map(
    (line): MergeVersions<ResultsByCheck> => ({
      base: resultsOf(line.base),
      local: resultsOf(line.local),
      remote: resultsOf(line.remote),
    }),
  );

  const wasAddedOrUsed = (check: string, side: 'local' | 'remote') =>
    !base.includes(check) ||
    items.some((item) => hasResult(item[side], check) && !isSameResult(item[side]?.get(check), item.base?.get(check)));
  const isKept = (check: string) => {
    if (local.includes(check)) return remote.includes(check) || wasAddedOrUsed(check, 'local');
    return wasAddedOrUsed(check, 'remote');
  };
  // The order is the office's, unless only this device has changed the list.
  const allChecks = lists.base === lists.remote ? [...local, ...remote] : [...remote, ...local];
  const keptChecks = [...new Set(allChecks)].filter(isKept);

  const isEmpty = (check: string) =>
    !items.some((item) => hasResult(item.local, check) || hasResult(item.remote, check));
  const emptyChecksLast = keptChecks.toSorted((a, b) => Number(isEmpty(a)) - Number(isEmpty(b)));
  const checks = keptChecks.filter((check) => emptyChecksLast.indexOf(check) < MAX_CHECKS);
  return {
    lines: items.map((item) => mergeCheckResults(checks, item)),
    droppedCheckNames: emptyChecksLast.slice(MAX_CHECKS),
  };
}
