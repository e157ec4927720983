import { splitCodes } from '#core/condition/draft';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { getBufferList } from '#session/codes';
import { getOfficeDestinations } from '../places/placeLists';
import { getAssembleMethods } from '../state/screen';
import { changeItems } from './changeLines';

export async function chooseSpecialHandling(id: number): Promise<void> {
  const specialItems = getBufferList('Special Items');
  const choices = specialItems.map(({ ccode: code, cdesc: description }) => ({ text: description || code, code }));
  const choice = await showActionSheet(choices, 'Special');
  if (choice) await changeItems(id, () => ({ rcspecial: choice.code }));
}

export async function chooseItemDestination(id: number): Promise<void> {
  const names = getOfficeDestinations().map(({ cdesc: name }) => name);
  const destination = await showActionSheet(names, 'Destination');
  if (destination) await changeItems(id, () => ({ rcto: destination }));
}

/** With the cycle A, B, C, the methods "PBO,A" become "PBO,B", and "PBO,C" become "PBO". */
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
