import type { Code } from '#database/rows';
import { code } from '#records/codes/code';
import { bb } from '#session/bb';
import { getBufferList, isSettingOn } from '#session/codes';
import { SEPARATOR } from './entries';

export type Packer = Partial<Code> & { highlightRow?: boolean };

declare module '#session/bb' {
  interface BlackboardValues {
    /** The current job's people, for the list of packers. */
    salesRep: Packer;
    moveManager: Packer;
    vLabourToAdd: Packer[];
  }
}

const separator: Packer = { ccode: SEPARATOR, cshort: SEPARATOR, cdesc: '-'.repeat(30) };

/** Staff are known by their name and their short code. */
const asPacker = (row: Packer): Packer => ({ ...row, cdesc: row.cnumber, ccode: row.cshort });

const { compare } = new Intl.Collator(undefined, { sensitivity: 'accent' });
const byName = (a: Packer, b: Packer): number => compare(a.cnumber ?? '', b.cnumber ?? '');

/** Who may have packed: the job's own people, as the inventory has noted them on the blackboard, before all staff. */
export function packerList(): Packer[] {
  const isJobOnly = isSettingOn('OnlyShowJobLabourAsPackers');
  const managers = (['salesRep', 'moveManager'] as const).flatMap((key) => bb.get(key) || []);
  const labour = (bb.get('vLabourToAdd') || [])
    .map((row) => (row.cnumber ? { ...asPacker(row), highlightRow: !isJobOnly } : row))
    .reverse();
  const staff = isJobOnly ? [] : [separator, ...getBufferList('Labour').map(asPacker).sort(byName)];
  return code.branchFilter([...managers, ...labour, ...staff]);
}
