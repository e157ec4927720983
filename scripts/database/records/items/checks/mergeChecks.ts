import type { Remcost } from '#database/rows';
import { checkNumbers, MOST_CHECKS, markColumns, namesIn } from './checkColumns';

type Line = Partial<Remcost>;

/** Something as this device knew it from the office, as it is here, and as the office has it now. */
export interface Versions<T> {
  known?: T;
  own?: T;
  theirs?: T;
}

type Mark = Record<keyof ReturnType<typeof markColumns>, string>;

/** A line's marks by the names of their checks: under another list, they have other places. */
type Marks = ReadonlyMap<string, Mark>;

const markOf = (line: Line, n: number): Mark =>
  Object.fromEntries(Object.entries(markColumns(n)).map(([role, column]) => [role, line[column] ?? ''])) as Mark;
const noMark = markOf({}, 1);

const isLike = (one = noMark, other = noMark): boolean =>
  Object.values(one).join('\n') === Object.values(other).join('\n');

/** Where two checks have got one name, a line has the mark that says something. */
export function marksOf(line: Line, nameOf = (name: string) => name): Marks {
  const marks = new Map<string, Mark>();
  for (const [place, name] of namesIn(line.rcmarktypeall).map(nameOf).entries())
    if (isLike(marks.get(name))) marks.set(name, markOf(line, place + 1));
  return marks;
}

const isMarked = (marks: Marks | undefined, check: string): boolean => /[YMDC]/.test(marks?.get(check)?.off ?? '');

/** What has got another name: it stands where the old one has gone. */
const renamed = (before: readonly string[], now: readonly string[]): [string, string][] =>
  before.flatMap((name, place) =>
    now.length === before.length && !now.includes(name) && !before.includes(now[place]!) ? [[name, now[place]!]] : [],
  );

const momentOf = ({ dateISO, time }: Mark): string => `${dateISO} ${time}`;

/** The mark of whoever has changed it; of two the newer one, and no note is lost. */
function markIn(check: string, line: Versions<Marks>): Mark {
  const [known, own, theirs] = [line.known, line.own, line.theirs].map((marks) => marks?.get(check));
  if (!own || !theirs) return own ?? theirs ?? noMark;
  if (isLike(own, known)) return theirs;
  if (isLike(theirs, known)) return own;
  const last = momentOf(theirs) > momentOf(own) ? theirs : own;
  return { ...last, comment: (own.comment !== known?.comment && own.comment) || theirs.comment || own.comment };
}

/** The line's marks under these checks. */
export function mergeMarks(checks: readonly string[], line: Versions<Marks>): Line {
  const marks = checkNumbers(1, MOST_CHECKS).flatMap((n) => {
    const mark = n > checks.length ? noMark : markIn(checks[n - 1]!, line);
    return Object.entries(markColumns(n)).map(([role, column]) => [column, mark[role as keyof Mark]]);
  });
  return { ...Object.fromEntries(marks), rcmarktypeall: checks.join(',') };
}

/**
 * What both have made of the checks that they knew. One that was deleted stays when the other has worked in it since. Of more
 * than a job can have, those that have found nothing give way first.
 */
export function mergeChecks(lists: Record<keyof Versions<string>, string>, lines: readonly Versions<Line>[]) {
  const [before, here, there] = [lists.known, lists.own, lists.theirs].map(namesIn) as [string[], string[], string[]];
  const changes = [...renamed(before, here), ...renamed(before, there)];
  const nameOf = (name: string): string => {
    const old = changes.find(([, now]) => now === name)?.[0] ?? name;
    return changes.find(([one]) => one === old)?.[1] ?? name;
  };
  const named = (names: string[]) => [...new Set(names.map(nameOf))];
  const [known, own, theirs] = [named(before), named(here), named(there)];
  const marked = (line?: Line) => line && marksOf(line, nameOf);
  const marks = lines.map(
    (line): Versions<Marks> => ({ known: marked(line.known), own: marked(line.own), theirs: marked(line.theirs) }),
  );
  const isAdded = (side: 'own' | 'theirs') => (check: string) =>
    !known.includes(check) ||
    marks.some((line) => isMarked(line[side], check) && !isLike(line[side]?.get(check), line.known?.get(check)));
  const isKept = (check: string) =>
    own.includes(check) ? theirs.includes(check) || isAdded('own')(check) : isAdded('theirs')(check);
  // They stand as the colleague has them; where he has changed nothing, as they are here.
  const inTheirOrder = lists.known === lists.theirs ? [...own, ...theirs] : [...theirs, ...own];
  const all = [...new Set(inTheirOrder)].filter(isKept);
  const isEmpty = (check: string) => !marks.some((line) => isMarked(line.own, check) || isMarked(line.theirs, check));
  const inOrder = all.toSorted((one, other) => Number(isEmpty(one)) - Number(isEmpty(other)));
  const checks = all.filter((check) => inOrder.indexOf(check) < MOST_CHECKS);
  return { lines: marks.map((line) => mergeMarks(checks, line)), surplus: inOrder.slice(MOST_CHECKS) };
}
