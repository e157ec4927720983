import { splitCodes } from '#core/condition/draft';
import { choose } from '#core/view/dialogs/actionSheet';
import { getBufferList } from '#session/codes';
import { getOfficeDestinations } from '../places/placeLists';
import { getAssembleMethods } from '../state/screen';
import { changeLines } from './changeLines';

export async function assignSpecial(id: number): Promise<void> {
  const choices = getBufferList('Special Items').map(({ ccode, cdesc }) => ({ text: cdesc || ccode, ccode }));
  const chosen = await choose(choices, 'Special');
  if (chosen) await changeLines(id, () => ({ rcspecial: chosen.ccode }));
}

export async function setMethod(id: number): Promise<void> {
  const names = getOfficeDestinations().map(({ cdesc }) => cdesc);
  const rcto = await choose(names, 'Destination');
  if (rcto) await changeLines(id, () => ({ rcto }));
}

/** The next method of the cycle takes the place of the line's; after the last there is none. Other methods stay. */
export function advanceMethod(methods: string, cycle: readonly string[]): string {
  const codes = splitCodes(methods);
  const place = cycle.findIndex((code) => codes.includes(code));
  const next = cycle.slice(place + 1, place + 2);
  const stepped = place < 0 ? [...codes, ...next] : codes.flatMap((code) => (code === cycle[place] ? next : code));
  return [...new Set(stepped)].join(',');
}

export async function setAssembleFlag(id: number): Promise<void> {
  const cycle = getAssembleMethods().map(({ ccode }) => ccode);
  if (cycle.length) await changeLines(id, (line) => ({ rcpackshortcut: advanceMethod(line.rcpackshortcut, cycle) }));
}
