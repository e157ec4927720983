import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { type Packer, packerList } from '#core/toolkit/lookup/packerList';
import { readCrewLines } from '#records/items/crewLines';
import { bb } from '#session/bb';
import { getBuffer, getBufferList } from '#session/codes';
import { current } from '#session/current';
import { translate } from '#session/language/translation';

declare module '#session/bb' {
  interface BlackboardValues {
    /** Whom new items have as their packer until another room is chosen. */
    lastPacker: string;
  }
}

function inRole(role: string, key: string): Packer | '' {
  const name = key && getBuffer('Payemp', key).value;
  return name && { ccode: key, cshort: key, cdesc: `${translate(role)} (${name})`, cnumber: name, highlightRow: true };
}

/** Each person once, from Z to A. */
async function bookedLabour(rp: string): Promise<Packer[]> {
  const booked = await readCrewLines({ rp, type: 'Labour' });
  const staff = getBufferList('Labour');
  const people = booked.flatMap(({ rcno }) => staff.find(({ cnumber }) => rcno && cnumber === rcno) ?? []);
  return [...new Set(people)].sort((a, b) => b.cnumber.toLowerCase().localeCompare(a.cnumber.toLowerCase()));
}

/** The job's own people, then all staff. The first stay on the blackboard, for when the lookup refreshes the second. */
export async function getPackersOnJob(): Promise<Packer[]> {
  const { rnumber, rsalesrep, rmanager } = current.removal;
  bb.set('vLabourToAdd', await bookedLabour(rnumber));
  bb.set('salesRep', inRole('SALES REP', rsalesrep));
  bb.set('moveManager', inRole('MOVE MANAGER', rmanager));
  return packerList();
}

export const packerColumns = {
  title: 'Packer',
  short: 'cshort',
  line: 'cdesc',
  result: 'cnumber',
  translate: false,
} as const;

/** Answers the packer's name; nothing for a cancel. */
export async function selectPacker(): Promise<string | undefined> {
  const rows = await getPackersOnJob();
  const picked = await globalLookup.pick<Packer>({ kind: 'Labour', rows, useAlpha: true, ...packerColumns });
  if (picked) bb.set('lastPacker', picked.value);
  return picked?.value;
}
