import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { type Packer, packerList } from '#core/toolkit/lookup/packerList';
import { readCrewLines } from '#records/items/crewLines';
import { bb } from '#session/bb';
import { getBuffer, getBufferList } from '#session/codes';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { setNewItemValues } from '#session/newItemValues';

/** Returns an entry such as "SALES REP (Sam)". */
function createManagerEntry(role: string, staffCode: string): Packer | '' {
  const name = staffCode && getBuffer('Payemp', staffCode).value;
  const description = `${translate(role)} (${name})`;
  return name && { ccode: staffCode, cshort: staffCode, cdesc: description, cnumber: name, highlightRow: true };
}

/** Returns each person once, from Z to A. The list of packers reverses the order. */
async function readBookedCrew(jobNumber: string): Promise<Packer[]> {
  const crewLines = await readCrewLines({ rp: jobNumber, type: 'Labour' });
  const staff = getBufferList('Labour');
  const findPerson = (name: string) => staff.find(({ cnumber: staffName }) => name && staffName === name);
  const crew = crewLines.flatMap(({ rcno: name }) => findPerson(name) ?? []);
  return [...new Set(crew)].sort((a, b) => b.cnumber.toLowerCase().localeCompare(a.cnumber.toLowerCase()));
}

export async function readPossiblePackers(): Promise<Packer[]> {
  const { rnumber: jobNumber, rsalesrep: surveyor, rmanager: moveManager } = current.removal;
  bb.set('vLabourToAdd', await readBookedCrew(jobNumber));
  bb.set('salesRep', createManagerEntry('SALES REP', surveyor));
  bb.set('moveManager', createManagerEntry('MOVE MANAGER', moveManager));
  return packerList();
}

/** `cnumber` is the name of the packer. */
export const packerLookupOptions = {
  title: 'Packer',
  short: 'cshort',
  line: 'cdesc',
  result: 'cnumber',
  translate: false,
} as const;

export async function selectPacker(): Promise<string | undefined> {
  const rows = await readPossiblePackers();
  const picked = await globalLookup.pick<Packer>({ kind: 'Labour', rows, useAlpha: true, ...packerLookupOptions });
  if (picked) setNewItemValues({ lastPacker: picked.value });
  return picked?.value;
}
