import { trimLineEnds } from './lines';

/**
 * Returns a note as it was written. The office stores "<" as "&lt;" or "&lt". The result may contain HTML that is not
 * safe yet.
 */
export const decodeNote = (stored: string): string => stored.replace(/&lt;?/g, '<').replace(/&gt;?/g, '>');

/** Returns a stored note as HTML. It may contain scripts, so only show it with `richText`, which removes them. */
export const toHtml = (stored: string): string => decodeNote(stored).replace(/\n/g, '<br>');

/** Combines two notes. Lines that are in both occur once. If one note contains the other, it is returned as it is. */
export function combineNotes(first = '', second = ''): string {
  if (first.includes(second)) return first;
  return second.includes(first) ? second : [...new Set([first, second].join('\n').split('\n'))].join('\n');
}

/** Whether a text begins with a letter or a digit, so that it continues the word before it. */
const continuesWord = (text: string): boolean => /^[\p{L}\d]/u.test(text);

/**
 * Combines two notes to which different people have added something. `baseTexts` are the texts that the local note may
 * have had before. For "Scratched", the additions "Scratched, top" and "Scratched, left" become "Scratched, left, top".
 */
export function mergeAddedNotes(localNote: string, remoteNote: string, baseTexts: readonly string[]): string {
  const local = trimLineEnds(localNote);
  const remote = trimLineEnds(remoteNote);
  const [longestBase] = baseTexts
    .map(trimLineEnds)
    .filter((text) => text && local.startsWith(text))
    .toSorted((a, b) => b.length - a.length);
  if (longestBase === undefined || !remote) return combineNotes(remote, local);
  const [endOfLine = '', ...newLines] = local.slice(longestBase.length).split('\n');
  // If the addition continues a word, look for the whole text. The end of a word may also occur in other words.
  const hasEndOfLine = remote.includes(continuesWord(endOfLine) ? longestBase + endOfLine : endOfLine);
  // A colleague may have continued a new line, too.
  const containsLine = (remoteLine: string, line: string) =>
    remoteLine.startsWith(line) && !continuesWord(remoteLine.slice(line.length));
  const missingLines = newLines.filter(
    (line) => !remote.split('\n').some((remoteLine) => containsLine(remoteLine, line)),
  );
  return [hasEndOfLine ? remote : remote + endOfLine, ...missingLines].join('\n');
}
