/**
 * Call this before you compare texts, because servers store line breaks in different ways, and may remove a space that
 * was typed at the end of a line.
 */
export const trimLineEnds = (text: string): string => text.replace(/[^\S\n]+$/gm, '');

/** The lines between two unchanged ones, in the three versions of a text. */
interface ChangedPart {
  base: string[];
  local: string[];
  remote: string[];
}

/** Returns the lines that are the same in all versions (texts), and between them the changed parts (objects). */
function splitAtUnchangedLines(
  texts: readonly [base: string, local: string, remote: string],
): (ChangedPart | string)[] {
  const [base, allLocalLines, remote] = texts.map((text) => text.split('\n')) as [string[], string[], string[]];
  // Ignore added local lines that are also in the remote text. If both people have added the same lines in a different
  // order, the remote order is used.
  const local = allLocalLines.filter((line) => !line.trim() || base.includes(line) || !remote.includes(line));
  const parts: (ChangedPart | string)[] = [];
  // The line at which the current part begins in each version: in `base`, `local` and `remote`.
  let partStart = [0, 0, 0] as [number, number, number];
  const getPartUntil = (partEnd: [number, number, number]): ChangedPart => ({
    base: base.slice(partStart[0], partEnd[0]),
    local: local.slice(partStart[1], partEnd[1]),
    remote: remote.slice(partStart[2], partEnd[2]),
  });
  for (const [baseIndex, line] of base.entries()) {
    const localIndex = local.indexOf(line, partStart[1]);
    const remoteIndex = remote.indexOf(line, partStart[2]);
    if (!line.trim() || localIndex < 0 || remoteIndex < 0) continue;
    parts.push(getPartUntil([baseIndex, localIndex, remoteIndex]), line);
    partStart = [baseIndex + 1, localIndex + 1, remoteIndex + 1];
  }
  return [...parts, getPartUntil([base.length, local.length, remote.length])];
}

/**
 * If both have changed this part, keeps the lines of both, without the original lines that one of them has changed or
 * deleted.
 */
function mergePart({ base, local, remote }: ChangedPart): string[] {
  const [baseText, localText, remoteText] = [base, local, remote].map((lines) => lines.join('\n'));
  if (localText === baseText || localText === remoteText) return remote;
  if (remoteText === baseText) return local;
  const isRemoved = (line: string) => base.includes(line) && !(local.includes(line) && remote.includes(line));
  const onlyLocalLines = local.filter((line) => !remote.includes(line));
  return [...remote.filter((line) => line.trim()), ...onlyLocalLines].filter((line) => !isRemoved(line));
}

/** If both have changed the same line, both versions of the line stay. */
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
