import { splitCodes } from '#core/condition/draft';
import { choose } from '#core/view/dialogs/actionSheet';
import { getBufferList } from '#session/codes';
import { getOfficeDestinations } from '../places/placeLists';
import { getAssembleMethods } from '../state/screen';
import { changeLines } from './changeLines';

export async function chooseSpecialHandling(id: number): Promise<void> {
  const choices = getBufferList('Special Items').map(({ ccode, cdesc }) => ({ text: cdesc || ccode, ccode }));
  const choice = await choose(choices, 'Special');
  if (choice) await changeLines(id, () => ({ rcspecial: choice.ccode }));
}

export async function chooseItemDestination(id: number): Promise<void> {
  const names = getOfficeDestinations().map(({ cdesc }) => cdesc);
  const rcto = await choose(names, 'Destination');
  if (rcto) await changeLines(id, () => ({ rcto }));
}

/**
 * Returns the pack methods of an item after a tap that moves it to the next method of a cycle. With the cycle A, B, C,
 * "PBO,A" becomes "PBO,B", and "PBO,C" becomes "PBO". Methods that are not in the cycle stay.
 */
export function advancePackMethod(methods: string, cycle: readonly string[]): string {
  const codes = splitCodes(methods);
  const currentIndex = cycle.findIndex((code) => codes.includes(code));
  // Either one method, or none after the last.
  const nextMethods = cycle.slice(currentIndex + 1, currentIndex + 2);
  const newCodes =
    currentIndex < 0
      ? [...codes, ...nextMethods]
      : codes.flatMap((code) => (code === cycle[currentIndex] ? nextMethods : code));
  return [...new Set(newCodes)].join(',');
}

export async function setAssembleFlag(id: number): Promise<void> {
  const cycle = getAssembleMethods().map(({ ccode }) => ccode);
  if (cycle.length)
    await changeLines(id, (line) => ({ rcpackshortcut: advancePackMethod(line.rcpackshortcut, cycle) }));
}
