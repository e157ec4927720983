import type { ReferenceData } from '#database/rows';
import { code } from '#records/codes/code';
import { bb } from '#session/bb';
import { getBufferList, isSettingOn } from '#session/codes';
import { SEPARATOR } from './entries';

export type Packer = Partial<ReferenceData> & { highlightRow?: boolean };

declare module '#session/bb' {
  interface BlackboardValues {
    /** The people who work on the current job, for the list of packers. The inventory sets them. */
    salesRep: Packer;
    moveManager: Packer;
    vLabourToAdd: Packer[];
  }
}

const separatorRow: Packer = { ccode: SEPARATOR, cshort: SEPARATOR, cdesc: '-'.repeat(30) };

/** Returns a person as the list shows them: with their name and their short code. */
const toPacker = (person: Packer): Packer => ({ ...person, cdesc: person.cnumber, ccode: person.cshort });

const { compare } = new Intl.Collator(undefined, { sensitivity: 'accent' });
const compareNames = (a: Packer, b: Packer): number => compare(a.cnumber ?? '', b.cnumber ?? '');

/**
 * Returns the people who may have packed an item, for the list in its form: first the managers and the crew of the job,
 * and then all staff. A setting can restrict the list to the people of the job.
 */
export function packerList(): Packer[] {
  const isJobOnly = isSettingOn('OnlyShowJobLabourAsPackers');
  const managers = (['salesRep', 'moveManager'] as const).flatMap((key) => bb.get(key) || []);
  const toCrewMember = (person: Packer): Packer => {
    const hasName = !!person.cnumber; // for staff, this column contains the name
    return hasName ? { ...toPacker(person), highlightRow: !isJobOnly } : person;
  };
  const crewOfJob = bb.get('vLabourToAdd') || [];
  const crew = crewOfJob.map(toCrewMember).reverse();
  const allStaff = isJobOnly ? [] : [separatorRow, ...getBufferList('Labour').map(toPacker).sort(compareNames)];
  return code.branchFilter([...managers, ...crew, ...allStaff]);
}
