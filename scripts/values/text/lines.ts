/** Offices end a line in their own way, and may drop the blank that a phone's keyboard leaves there. */
export const trimLineEnds = (text: string): string => text.replace(/[^\S\n]+$/gm, '');

/** A piece of a text between two lines that nobody has touched, as it was and as each of two people has made it. */
interface Passage {
  before: string[];
  own: string[];
  theirs: string[];
}

function passagesOf(texts: readonly [before: string, own: string, theirs: string]): (Passage | string)[] {
  const [before, all, theirs] = texts.map((text) => text.split('\n')) as [string[], string[], string[]];
  // What both have by now stands where the other has it: two people may have joined the same lines in another order.
  const own = all.filter((line) => !line.trim() || before.includes(line) || !theirs.includes(line));
  const passages: (Passage | string)[] = [];
  let from = [0, 0, 0] as [number, number, number];
  const passage = (to: [number, number, number]): Passage => ({
    before: before.slice(from[0], to[0]),
    own: own.slice(from[1], to[1]),
    theirs: theirs.slice(from[2], to[2]),
  });
  for (const [place, line] of before.entries()) {
    const [here, there] = [own.indexOf(line, from[1]), theirs.indexOf(line, from[2])];
    if (!line.trim() || here < 0 || there < 0) continue;
    passages.push(passage([place, here, there]), line);
    from = [place + 1, here + 1, there + 1];
  }
  return [...passages, passage([before.length, own.length, theirs.length])];
}

/** Of a line that both have changed, both versions stay; none does that one has corrected and the other left as it was. */
function joined({ before, own, theirs }: Passage): string[] {
  const [text, here, there] = [before, own, theirs].map((lines) => lines.join('\n'));
  if (here === text || here === there) return theirs;
  if (there === text) return own;
  const isGone = (line: string) => before.includes(line) && !(own.includes(line) && theirs.includes(line));
  const added = own.filter((line) => !theirs.includes(line));
  return [...theirs.filter((line) => line.trim()), ...added].filter((line) => !isGone(line));
}

/** The notes with what two people have written into them, each line as it was written here or else there. */
export function mergeTextLines(...texts: [before: string, own: string, theirs: string]): string {
  const [before, own, theirs] = texts;
  const written = new Map(
    [before, theirs, own].flatMap((text) => text.split('\n')).map((line) => [trimLineEnds(line), line]),
  );
  return passagesOf(texts.map(trimLineEnds) as typeof texts)
    .flatMap((part) => (typeof part === 'string' ? part : joined(part)))
    .map((line) => written.get(line))
    .join('\n');
}
