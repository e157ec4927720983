import type { Remcost } from '#database/rows';
import { checkNumbers, MOST_CHECKS, markColumns, namesIn } from './checkColumns';

type Line = Partial<Remcost>;

/** A line of the job: as this device knew it from the office, as it is here, and as the office has it now. */
export interface Versions {
  known?: Line;
  own?: Line;
  theirs?: Line;
}

/** A check with its place in the list of each version, from 1; 0 where it has none. */
export interface MergedCheck extends Record<keyof Versions, number> {
  name: string;
}

type Mark = Record<keyof ReturnType<typeof markColumns>, string>;

const markOf = (line: Line | undefined, n: number): Mark =>
  Object.fromEntries(
    Object.entries(markColumns(n)).map(([role, column]) => [role, (n && line?.[column]) || '']),
  ) as Mark;

const isMarked = (line: Line | undefined, n: number): boolean => /[YMDC]/.test(markOf(line, n).off);
const momentOf = ({ dateISO, time }: Mark): string => `${dateISO} ${time}`;
const isLike = (one: Mark, other: Mark): boolean => Object.values(one).join('\n') === Object.values(other).join('\n');

/**
 * Where each check stood before, from 1; 0 for a new one. One that stands where another has gone is that one under a new
 * name.
 */
const placesSince = (before: readonly string[], now: readonly string[]): number[] =>
  now.map((name, place) => {
    const isRenamed = now.length === before.length && !now.includes(before[place]!);
    return before.indexOf(name) + 1 || (isRenamed ? place + 1 : 0);
  });

/** What both sides have made of the checks that they knew. One that was deleted stays when the other has worked in it since. */
export function mergeChecks(
  [known, own, theirs]: readonly [readonly string[], readonly string[], readonly string[]],
  lines: readonly Versions[],
): MergedCheck[] {
  const [here, there] = [placesSince(known, own), placesSince(known, theirs)];
  const isWorkedIn = (side: 'own' | 'theirs', check: MergedCheck) =>
    !check.known ||
    lines.some(
      (line) =>
        isMarked(line[side], check[side]) && !isLike(markOf(line[side], check[side]), markOf(line.known, check.known)),
    );
  const inOffice = theirs.map((name, place): MergedCheck => {
    const before = there[place]!;
    const at = before ? here.indexOf(before) : own.findIndex((one, n) => one === name && !here[n]);
    const isRenamed = before && at >= 0 && own[at] !== known[before - 1];
    return { name: isRenamed ? own[at]! : name, known: before, own: at + 1, theirs: place + 1 };
  });
  const kept = inOffice.filter((check) => check.own || isWorkedIn('theirs', check));
  const others = own
    .map((name, place) => ({ name, known: here[place]!, own: place + 1, theirs: 0 }))
    .filter((check) => !kept.some((one) => one.own === check.own) && isWorkedIn('own', check));
  return [...kept, ...others];
}

/** The pieces that a check has found on either side. */
export const foundIn = (check: MergedCheck, lines: readonly Versions[]): Line[] =>
  lines.flatMap(({ own, theirs }) =>
    isMarked(own, check.own) || isMarked(theirs, check.theirs) ? (own ?? theirs ?? []) : [],
  );

/** What is more than a job can have, the last first; those in which nobody has found anything give way before others. */
export function surplusOf(checks: readonly MergedCheck[], lines: readonly Versions[]): MergedCheck[] {
  const hasFound = (check: MergedCheck) => Number(foundIn(check, lines).length > 0);
  const inOrder = checks.toReversed().toSorted((one, other) => hasFound(one) - hasFound(other));
  return inOrder.slice(0, Math.max(0, checks.length - MOST_CHECKS));
}

/** The mark of whoever has changed it; of two the newer one, and no note is lost. */
function markIn(line: Versions, check: MergedCheck): Mark {
  const [known, own, theirs] = [
    markOf(line.known, check.known),
    markOf(line.own, check.own),
    markOf(line.theirs, check.theirs),
  ];
  if (check.theirs && (!check.own || isLike(own, known))) return theirs;
  if (!check.theirs || isLike(theirs, known)) return own;
  const last = momentOf(theirs) > momentOf(own) ? theirs : own;
  return { ...last, comment: (own.comment !== known.comment && own.comment) || theirs.comment || own.comment };
}

/** The line's marks under the merged checks. */
export function mergeMarks(line: Versions, checks: readonly MergedCheck[]): Line {
  const marks = checkNumbers(1, MOST_CHECKS).flatMap((n) => {
    const check = checks[n - 1];
    const mark = check ? markIn(line, check) : markOf(undefined, 0);
    return Object.entries(markColumns(n)).map(([role, column]) => [column, mark[role as keyof Mark]]);
  });
  return { ...Object.fromEntries(marks), rcmarktypeall: checks.map(({ name }) => name).join(',') };
}

/** A line under these checks, which may have others than its neighbours. */
export function arranged(line: Line, names: readonly string[]): Line {
  const places = placesSince(names, namesIn(line.rcmarktypeall));
  const checks = names.map((name, place) => ({ name, known: 0, own: 0, theirs: places.indexOf(place + 1) + 1 }));
  return { ...line, ...mergeMarks({ theirs: line }, checks) };
}
