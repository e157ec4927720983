import type { Remcost } from '#database/rows';
import { columnsOfCheck, MAX_CHECKS, numbersOfChecks, splitCheckNames } from './checkColumns';

type Line = Partial<Remcost>;

/** Something as this device knew it from the office, as it is here, and as the office has it now. */
export interface MergeVersions<T> {
  base?: T;
  local?: T;
  remote?: T;
}

type Mark = Record<keyof ReturnType<typeof columnsOfCheck>, string>;

/** A line's marks by the names of their checks: under another list, they have other places. */
type Marks = ReadonlyMap<string, Mark>;

const markOf = (line: Line, n: number): Mark =>
  Object.fromEntries(Object.entries(columnsOfCheck(n)).map(([role, column]) => [role, line[column] ?? ''])) as Mark;
const noMark = markOf({}, 1);

const isLike = (one = noMark, other = noMark): boolean =>
  Object.values(one).join('\n') === Object.values(other).join('\n');

/** Where two checks have got one name, a line has the mark that says something. */
export function checkResultsOf(line: Line, nameOf = (name: string) => name): Marks {
  const marks = new Map<string, Mark>();
  for (const [place, name] of splitCheckNames(line.rcmarktypeall).map(nameOf).entries())
    if (isLike(marks.get(name))) marks.set(name, markOf(line, place + 1));
  return marks;
}

const isMarked = (marks: Marks | undefined, check: string): boolean => /[YMDC]/.test(marks?.get(check)?.result ?? '');

/** What has got another name: it stands where the old one has gone. */
const renamed = (before: readonly string[], now: readonly string[]): [string, string][] =>
  before.flatMap((name, place) =>
    now.length === before.length && !now.includes(name) && !before.includes(now[place]!) ? [[name, now[place]!]] : [],
  );

const momentOf = ({ dateISO, time }: Mark): string => `${dateISO} ${time}`;

/** The mark of whoever has changed it; of two the newer one, and no note is lost. */
function markIn(check: string, line: MergeVersions<Marks>): Mark {
  const [known, own, theirs] = [line.base, line.local, line.remote].map((marks) => marks?.get(check));
  if (!own || !theirs) return own ?? theirs ?? noMark;
  if (isLike(own, known)) return theirs;
  if (isLike(theirs, known)) return own;
  const last = momentOf(theirs) > momentOf(own) ? theirs : own;
  return { ...last, comment: (own.comment !== known?.comment && own.comment) || theirs.comment || own.comment };
}

/** The line's marks under these checks. */
export function mergeCheckResults(checks: readonly string[], line: MergeVersions<Marks>): Line {
  const marks = numbersOfChecks(1, MAX_CHECKS).flatMap((n) => {
    const mark = n > checks.length ? noMark : markIn(checks[n - 1]!, line);
    return Object.entries(columnsOfCheck(n)).map(([role, column]) => [column, mark[role as keyof Mark]]);
  });
  return { ...Object.fromEntries(marks), rcmarktypeall: checks.join(',') };
}

/**
 * What both have made of the checks that they knew. One that was deleted stays when the other has worked in it since. Of more
 * than a job can have, those that have found nothing give way first.
 */
export function mergeChecks(lists: Record<keyof MergeVersions<string>, string>, lines: readonly MergeVersions<Line>[]) {
  const [before, here, there] = [lists.base, lists.local, lists.remote].map(splitCheckNames) as [
    string[],
    string[],
    string[],
  ];
  const changes = [...renamed(before, here), ...renamed(before, there)];
  const nameOf = (name: string): string => {
    const old = changes.find(([, now]) => now === name)?.[0] ?? name;
    return changes.find(([one]) => one === old)?.[1] ?? name;
  };
  const named = (names: string[]) => [...new Set(names.map(nameOf))];
  const [known, own, theirs] = [named(before), named(here), named(there)];
  const marked = (line?: Line) => line && checkResultsOf(line, nameOf);
  const marks = lines.map(
    (line): MergeVersions<Marks> => ({
      base: marked(line.base),
      local: marked(line.local),
      remote: marked(line.remote),
    }),
  );
  const isAdded = (side: 'local' | 'remote') => (check: string) =>
    !known.includes(check) ||
    marks.some((line) => isMarked(line[side], check) && !isLike(line[side]?.get(check), line.base?.get(check)));
  const isKept = (check: string) =>
    own.includes(check) ? theirs.includes(check) || isAdded('local')(check) : isAdded('remote')(check);
  // They stand as the colleague has them; where he has changed nothing, as they are here.
  const inTheirOrder = lists.base === lists.remote ? [...own, ...theirs] : [...theirs, ...own];
  const all = [...new Set(inTheirOrder)].filter(isKept);
  const isEmpty = (check: string) => !marks.some((line) => isMarked(line.local, check) || isMarked(line.remote, check));
  const inOrder = all.toSorted((one, other) => Number(isEmpty(one)) - Number(isEmpty(other)));
  const checks = all.filter((check) => inOrder.indexOf(check) < MAX_CHECKS);
  return { lines: marks.map((line) => mergeCheckResults(checks, line)), surplus: inOrder.slice(MAX_CHECKS) };
}
