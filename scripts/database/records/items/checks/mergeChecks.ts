import type { Remcost } from '#database/rows';
import { checkNumbers, MOST_CHECKS, markColumns, namesIn } from './checkColumns';

type Line = Partial<Remcost>;

/** What has been done on this device to the checks that the office knows. */
export interface CheckChanges {
  /** Their names, as the office has them. */
  names: readonly string[];
  /** For each check as they are now, its place among those, from 1; 0 for one that was added here. */
  from: readonly number[];
  /** The checks that were deleted here, with the row ids of the lines that had a mark in them. */
  deleted: Readonly<Record<string, readonly number[]>>;
}

/** One line of the job as it is here, and as the office has it now. */
export interface BothLines {
  own?: Line & { tableID: number };
  /** The columns that wait to be sent. */
  edited: ReadonlySet<string>;
  /** Some of its marks were made here since; others have only moved up after a check that was deleted. */
  isTicked?: boolean;
  theirs?: Line;
}

/** A check with its place in the list of this device and in the office's, from 1; 0 where it has none. */
export interface MergedCheck {
  name: string;
  own: number;
  theirs: number;
}

const isMarked = (line: Line | undefined, n: number): boolean => /[YMDC]/.test(line?.[markColumns(n).off] ?? '');

type Mark = Record<keyof ReturnType<typeof markColumns>, string>;

const markOf = (line: Line | undefined, n: number): Mark =>
  Object.fromEntries(
    Object.entries(markColumns(n)).map(([role, column]) => [role, (n && line?.[column]) || '']),
  ) as Mark;

const momentOf = ({ dateISO, time }: Mark): string => `${dateISO} ${time}`;

/** Whether the office has in check `there` the mark that this device has in check `here`. */
const isSame = ({ own, theirs }: BothLines, here: number, there: number): boolean =>
  isMarked(own, here) && isMarked(theirs, there) && momentOf(markOf(own, here)) === momentOf(markOf(theirs, there));

/**
 * Told from the lines as the office knew them. A check that stands where another one has gone is that one under a new name;
 * one that has moved without its marks was deleted and begun anew.
 */
export function changesSince(
  names: readonly string[],
  now: readonly string[],
  lines: readonly { own: Line; known: Line & { tableID: number } }[],
): CheckChanges {
  const marked = (there: number) => lines.filter(({ known }) => isMarked(known, there));
  const hasMarksOf = (here: number, there: number) => marked(there).some(({ own }) => isMarked(own, here));
  const from = now.map((name, place) => {
    const [here, there] = [place + 1, names.indexOf(name) + 1];
    if (there && (here === there || !marked(there).length || hasMarksOf(here, there))) return there;
    const isRenamed = !there && now.length === names.length && !now.includes(names[place]!);
    return isRenamed || (here <= names.length && hasMarksOf(here, here)) ? here : 0;
  });
  const deleted = names.flatMap((name, place) =>
    from.includes(place + 1) ? [] : [[name, marked(place + 1).map(({ known }) => known.tableID)] as const],
  );
  return { names, from, deleted: Object.fromEntries(deleted) };
}

/** A check that was deleted on one side stays when the other has worked in it meanwhile. */
export function mergeChecks(
  [own, theirs]: readonly [readonly string[], readonly string[]],
  { names, from, deleted }: CheckChanges,
  lines: readonly BothLines[],
): MergedCheck[] {
  const isNewHere = (n: number) =>
    lines.some((line) => line.isTicked && line.edited.has(markColumns(n).off) && isMarked(line.own, n));
  const isNewThere = (n: number, seen: readonly number[] = []) =>
    lines.some((line) => isMarked(line.theirs, n) && !seen.includes(line.own?.tableID ?? 0));
  /** A check that a colleague has named anew holds the marks that it had, wherever it stands since others were deleted. */
  const renamed = (n: number) => {
    const gone = from.flatMap((before, place) => (before && !theirs.includes(names[before - 1]!) ? place + 1 : []));
    const same = gone.filter((here) => lines.some((line) => isSame(line, here, n)));
    return same.find((here) => from[here - 1] === n) ?? same[0] ?? 0;
  };
  /** A check that was deleted here and begun anew, while a colleague has gone on with the old one. */
  const begunAnew = (name: string, n: number) =>
    isNewThere(n, deleted[name]) ? own.findIndex((one, at) => one === name && !from[at]) + 1 : 0;
  const known = theirs.map((name, place): MergedCheck => {
    const before = names.indexOf(name) + 1;
    const here = before
      ? from.indexOf(before) + 1 || begunAnew(name, place + 1)
      : own.indexOf(name) + 1 || renamed(place + 1);
    return { name: (before && own[here - 1]) || name, own: here, theirs: place + 1 };
  });
  const kept = known.filter(
    (check) => check.own || !names.includes(check.name) || isNewThere(check.theirs, deleted[check.name]),
  );
  const others = own
    .map((name, place): MergedCheck => ({ name, own: place + 1, theirs: 0 }))
    .filter((check) => !kept.some((one) => one.own === check.own))
    .filter((check) => !from[check.own - 1] || isNewHere(check.own));
  return [...kept, ...others];
}

/** The pieces that a check has found on either side. */
export const foundIn = ({ own, theirs }: MergedCheck, lines: readonly BothLines[]): Line[] =>
  lines.flatMap((line) => (isMarked(line.own, own) || isMarked(line.theirs, theirs) ? (line.own ?? line.theirs!) : []));

/** What is more than a job can have, the last first; those in which nobody has found anything give way before others. */
export function surplusOf(checks: readonly MergedCheck[], lines: readonly BothLines[]): MergedCheck[] {
  const isEmpty = (check: MergedCheck) => !foundIn(check, lines).length;
  const lastFirst = checks.toReversed();
  const inOrder = [...lastFirst.filter(isEmpty), ...lastFirst.filter((check) => !isEmpty(check))];
  return inOrder.slice(0, Math.max(0, checks.length - MOST_CHECKS));
}

/**
 * The line's marks under the merged checks: of two in one check the newer counts, and no note is lost. A mark that was not
 * touched here is the office's to say: it may have gone with its check.
 */
export function mergeMarks({ own, edited, theirs }: BothLines, checks: readonly MergedCheck[]): Line {
  const marks = checkNumbers(1, MOST_CHECKS).flatMap((n) => {
    const { own: here, theirs: there } = checks[n - 1] ?? { own: 0, theirs: 0 };
    const other = markOf(theirs, there);
    const isOwn =
      !theirs || !there || edited.has('*') || Object.values(markColumns(here)).some((one) => edited.has(one));
    const mine = isOwn ? markOf(own, here) : other;
    const last = momentOf(other) > momentOf(mine) ? other : mine;
    const notes = edited.has(markColumns(here).comment) ? [mine, other] : [other, mine];
    const mark = { ...last, comment: notes.find(({ comment }) => comment)?.comment ?? '' };
    return Object.entries(markColumns(n)).map(([role, column]) => [column, mark[role as keyof Mark]]);
  });
  return { ...Object.fromEntries(marks), rcmarktypeall: checks.map(({ name }) => name).join(',') };
}

/** A line of the office's under other checks than its neighbours. */
export const arranged = (theirs: Line, names: readonly string[]): Line =>
  mergeMarks(
    { theirs, edited: new Set() },
    names.map((name) => ({ name, own: 0, theirs: namesIn(theirs.rcmarktypeall).indexOf(name) + 1 })),
  );
