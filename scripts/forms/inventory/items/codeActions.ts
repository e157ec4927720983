import { splitCodes } from '#core/condition/draft';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { getBufferList } from '#session/codes';
import { getOfficeDestinations } from '../places/placeLists';
import { getAssembleMethods } from '../state/screen';
import { changeItems } from './changeLines';

/** Lets the user choose the special care that an item needs, such as "Fragile". */
export async function chooseSpecialHandling(id: number): Promise<void> {
  const specialItems = getBufferList('Special Items');
  const choices = specialItems.map(({ ccode: code, cdesc: description }) => ({ text: description || code, code }));
  const choice = await showActionSheet(choices, 'Special');
  if (choice) await changeItems(id, () => ({ rcspecial: choice.code }));
}

/** Lets the user choose the destination of an item, such as "Store". */
export async function chooseItemDestination(id: number): Promise<void> {
  const names = getOfficeDestinations().map(({ cdesc: name }) => name);
  const destination = await showActionSheet(names, 'Destination');
  if (destination) await changeItems(id, () => ({ rcto: destination }));
}

/**
 * Returns the pack methods of an item after the user has tapped the button that switches to the next one, for example
 * from "Disassemble" to "Assemble". With the cycle A, B, C, the methods "PBO,A" become "PBO,B", and "PBO,C" become
 * "PBO". Methods that are not in the cycle stay.
 */
export function advancePackMethod(methods: string, cycle: readonly string[]): string {
  const codes = splitCodes(methods);
  const currentIndex = cycle.findIndex((code) => codes.includes(code));
  const nextMethods = cycle.slice(currentIndex + 1, currentIndex + 2); // empty after the last method of the cycle
  const hasNoMethodOfCycle = currentIndex < 0;
  const newCodes = hasNoMethodOfCycle
    ? [...codes, ...nextMethods]
    : codes.flatMap((code) => (code === cycle[currentIndex] ? nextMethods : code));
  return [...new Set(newCodes)].join(',');
}

/** Switches an item to its next pack method, such as "Assemble" after "Disassemble". */
export async function setAssembleFlag(id: number): Promise<void> {
  const cycle = getAssembleMethods().map(({ ccode: code }) => code);
  if (!cycle.length) return;
  await changeItems(id, ({ rcpackshortcut: methods }) => ({ rcpackshortcut: advancePackMethod(methods, cycle) }));
}
