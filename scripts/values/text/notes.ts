import { trimLineEnds } from './lines';

/** The server stores "<" as "&lt;" or "&lt". The result may contain HTML that is not safe yet. */
export const decodeNote = (stored: string): string => stored.replace(/&lt;?/g, '<').replace(/&gt;?/g, '>');

/** The HTML may contain scripts, so only show it with `richText`, which removes them. */
export const toHtml = (stored: string): string => decodeNote(stored).replace(/\n/g, '<br>');

/** Lines that are in both notes occur once. */
export function combineNotes(first = '', second = ''): string {
  if (first.includes(second)) return first;
  return second.includes(first) ? second : [...new Set([first, second].join('\n').split('\n'))].join('\n');
}

const continuesWord = (text: string): boolean => /^[\p{L}\d]/u.test(text);

/**
 * Merges two versions of a note to which two people have added something. If "Scratched" became "Scratched, top" on
 * this device and "Scratched, left" on the server, the result is "Scratched, left, top". `baseTexts` are the possible
 * original texts.
 */
export function mergeAddedNotes(localNote: string, remoteNote: string, baseTexts: readonly string[]): string {
  const local = trimLineEnds(localNote);
  const remote = trimLineEnds(remoteNote);
  const [longestBase] = baseTexts
    .map(trimLineEnds)
    .filter((text) => text && local.startsWith(text))
    .toSorted((a, b) => b.length - a.length);
  if (longestBase === undefined || !remote) return combineNotes(remote, local);
  const [addedToLastLine = '', ...newLines] = local.slice(longestBase.length).split('\n');
  // If the addition continues a word, search for the whole text, because the end of a word may also occur in other
  // words.
  const hasAddition = remote.includes(continuesWord(addedToLastLine) ? longestBase + addedToLastLine : addedToLastLine);
  // The other person may have added the same line and continued it.
  const containsLine = (remoteLine: string, line: string) =>
    remoteLine.startsWith(line) && !continuesWord(remoteLine.slice(line.length));
  const isInRemoteNote = (line: string) => remote.split('\n').some((remoteLine) => containsLine(remoteLine, line));
  const missingLines = newLines.filter((line) => !isInRemoteNote(line));
  return [hasAddition ? remote : remote + addedToLastLine, ...missingLines].join('\n');
}
