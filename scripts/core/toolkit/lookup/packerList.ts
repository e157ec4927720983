/*
 * Builds the list of packers: the managers of the job, its crew in reverse order and, unless a
 * setting limits the list to the job, a separator and the staff sorted by name. Staff and named
 * crew members are copied before their texts change, so the stored rows keep their own.
 */
import type { ReferenceData } from '#database/rows';
import { code } from '#records/codes/code';
import { bb } from '#session/bb';
import { getBufferList, isSettingOn } from '#session/codes';
import { SEPARATOR } from './entries';

export type Packer = Partial<ReferenceData> & { highlightRow?: boolean };

declare module '#session/bb' {
  interface BlackboardValues {
    /** The people who work on the current job. `readPossiblePackers` sets them. */
    salesRep: Packer;
    moveManager: Packer;
    vLabourToAdd: Packer[];
  }
}

const separatorRow: Packer = { ccode: SEPARATOR, cshort: SEPARATOR, cdesc: '-'.repeat(30) };

const toPacker = (person: Packer): Packer => ({ ...person, cdesc: person.cnumber, ccode: person.cshort });

/**
 * With this sensitivity, "bell" and "Bell" are equal, but "e" and "é" differ.
 */
const { compare } = new Intl.Collator(undefined, { sensitivity: 'accent' });
const compareNames = (a: Packer, b: Packer): number => compare(a.cnumber ?? '', b.cnumber ?? '');

export function packerList(): Packer[] {
  const isJobOnly = isSettingOn('OnlyShowJobLabourAsPackers');
  const managers = (['salesRep', 'moveManager'] as const).flatMap((key) => bb.get(key) || []);
  const toCrewMember = (person: Packer): Packer => {
    const hasName = !!person.cnumber;
    return hasName ? { ...toPacker(person), highlightRow: !isJobOnly } : person;
  };
  const crewOfJob = bb.get('vLabourToAdd') || [];
  const crew = crewOfJob.map(toCrewMember).reverse();
  // `map` makes a new array, so `sort` doesn't reorder the stored list.
  const allStaff = isJobOnly ? [] : [separatorRow, ...getBufferList('Labour').map(toPacker).sort(compareNames)];
  return code.branchFilter([...managers, ...crew, ...allStaff]);
}
