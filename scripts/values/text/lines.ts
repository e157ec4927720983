/**
 * Removes spaces and carriage returns at the end of each line. Offices store line breaks in different ways, and may
 * remove a space that the keyboard of a phone has left there.
 */
export const trimLineEnds = (text: string): string => text.replace(/[^\S\n]+$/gm, '');

/** The lines between two unchanged ones, in the three versions of a text. */
interface ChangedPart {
  base: string[];
  local: string[];
  remote: string[];
}

/**
 * Compares the three versions of a text. Returns its unchanged lines, and between them the parts that somebody has
 * changed.
 */
function splitAtUnchangedLines(
  texts: readonly [base: string, local: string, remote: string],
): (ChangedPart | string)[] {
  const [base, allLocalLines, remote] = texts.map((text) => text.split('\n')) as [string[], string[], string[]];
  // Ignore local lines that were added and that are in the remote text, too. Two people may have combined the same
  // lines in a different order. Then the remote order is used.
  const local = allLocalLines.filter((line) => !line.trim() || base.includes(line) || !remote.includes(line));
  const parts: (ChangedPart | string)[] = [];
  let start = [0, 0, 0] as [number, number, number];
  const getPartUntil = (end: [number, number, number]): ChangedPart => ({
    base: base.slice(start[0], end[0]),
    local: local.slice(start[1], end[1]),
    remote: remote.slice(start[2], end[2]),
  });
  for (const [baseIndex, line] of base.entries()) {
    const localIndex = local.indexOf(line, start[1]);
    const remoteIndex = remote.indexOf(line, start[2]);
    if (!line.trim() || localIndex < 0 || remoteIndex < 0) continue;
    parts.push(getPartUntil([baseIndex, localIndex, remoteIndex]), line);
    start = [baseIndex + 1, localIndex + 1, remoteIndex + 1];
  }
  return [...parts, getPartUntil([base.length, local.length, remote.length])];
}

/**
 * Merges a part of a text. If only one person has changed it, their version is used. If both have, the lines of both
 * are kept, except for the old lines that one of them has changed or deleted.
 */
function mergePart({ base, local, remote }: ChangedPart): string[] {
  const [baseText, localText, remoteText] = [base, local, remote].map((lines) => lines.join('\n'));
  if (localText === baseText || localText === remoteText) return remote;
  if (remoteText === baseText) return local;
  const isRemoved = (line: string) => base.includes(line) && !(local.includes(line) && remote.includes(line));
  const onlyLocalLines = local.filter((line) => !remote.includes(line));
  return [...remote.filter((line) => line.trim()), ...onlyLocalLines].filter((line) => !isRemoved(line));
}

/**
 * Merges what two people have written into the same notes, line by line. `base` is the text with which both have
 * started, `local` the one of this device, and `remote` the one of the office.
 */
export function mergeTextLines(...texts: [base: string, local: string, remote: string]): string {
  const [base, local, remote] = texts;
  // Lines are compared without spaces at their ends. The result has each line as it was written.
  const originalLines = new Map(
    [base, remote, local].flatMap((text) => text.split('\n')).map((line) => [trimLineEnds(line), line]),
  );
  return splitAtUnchangedLines(texts.map(trimLineEnds) as typeof texts)
    .flatMap((part) => (typeof part === 'string' ? part : mergePart(part)))
    .map((line) => originalLines.get(line))
    .join('\n');
}
