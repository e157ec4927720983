/*
 * Each function changes one coded field of an inventory line through changeLines. Special item and
 * destination come from a list, and an empty choice writes nothing; the packing method moves one
 * step along the office's cycle.
 */
import { codesIn } from '#core/condition/draft';
import { choose } from '#core/view/layers/actionSheet';
import { getBufferList } from '#session/codes';
import { officeDestinations } from '../places/placeLists';
import { assembleCycle } from '../state/screen';
import { changeLines } from './changeLines';

export async function assignSpecial(id: number): Promise<void> {
  const choices = getBufferList('Special Items').map(({ ccode, cdesc }) => ({ text: cdesc || ccode, ccode }));
  const chosen = await choose(choices, 'Special');
  if (chosen) await changeLines(id, () => ({ rcspecial: chosen.ccode }));
}

export async function setMethod(id: number): Promise<void> {
  const names = officeDestinations().map(({ cdesc }) => cdesc);
  const rcto = await choose(names, 'Destination');
  if (rcto) await changeLines(id, () => ({ rcto }));
}

/** The next method of the cycle takes the place of the line's; after the last there is none. Other methods stay. */
export function nextInCycle(methods: string, cycle: readonly string[]): string {
  const codes = codesIn(methods);
  const place = cycle.findIndex((code) => codes.includes(code));
  // If the line has no code of the cycle, place is -1 and the slice starts at 0, so the first code
  // is added. With the cycle A,B,C, "X,A" becomes "X,B" and "X,C" becomes "X".
  const next = cycle.slice(place + 1, place + 2);
  const stepped = place < 0 ? [...codes, ...next] : codes.flatMap((code) => (code === cycle[place] ? next : code));
  // The set drops repeats: "A,B" steps to B twice and is stored as "B".
  return [...new Set(stepped)].join(',');
}

export async function setAssembleFlag(id: number): Promise<void> {
  const cycle = assembleCycle().map(({ ccode }) => ccode);
  if (cycle.length) await changeLines(id, (line) => ({ rcpackshortcut: nextInCycle(line.rcpackshortcut, cycle) }));
}
