import { trimLineEnds } from './lines';

/** The office stores angle brackets in disguise. The result is a text, or markup that is not clean yet. */
export const decodeNote = (stored: string): string => stored.replace(/&lt;?/g, '<').replace(/&gt;?/g, '>');

/** The stored text as markup. It is not clean yet: show it through `richText`. */
export const toHtml = (stored: string): string => decodeNote(stored).replace(/\n/g, '<br>');

/** What was noted in two places: each line once, and a text that the other holds already not again. */
export function combineNotes(one = '', other = ''): string {
  if (one.includes(other)) return one;
  return other.includes(one) ? other : [...new Set([one, other].join('\n').split('\n'))].join('\n');
}

/** Two people have added to a note without having read each other; `before` are the texts from which one of them began. */
export function mergeAddedNotes(mine: string, others: string, before: readonly string[]): string {
  const [own, theirs] = [trimLineEnds(mine), trimLineEnds(others)];
  const [start] = before
    .map(trimLineEnds)
    .filter((text) => text && own.startsWith(text))
    .toSorted((one, other) => other.length - one.length);
  if (start === undefined || !theirs) return combineNotes(theirs, own);
  const [more = '', ...lines] = own.slice(start.length).split('\n');
  // The end of a word may stand in any other.
  const isThere = theirs.includes(/^[\p{L}\d]/u.test(more) ? start + more : more);
  const goesOn = (line: string, there: string) =>
    there.startsWith(line) && !/^[\p{L}\d]/u.test(there.slice(line.length));
  const missing = lines.filter((line) => !theirs.split('\n').some((there) => goesOn(line, there)));
  return [isThere ? theirs : theirs + more, ...missing].join('\n');
}
