import type { Removal } from '#database/rows';
import { filedName } from '#records/jobs/custcon';
import { varcheck } from '#values/varcheck';

type Job = Partial<Removal>;

const KGS_IN_A_POUND = 0.453592;

/** The filed name and the weights follow their fields, and only a change of these: the office's own figures stay. */
export function preSave(row: Job, item: Job): Job {
  const hasChanged = (column: keyof Removal) => row[column] !== undefined && row[column] !== item[column];
  const { rnl } = row;
  const isRenamed = (['rlast', 'rtitle', 'rfirst'] as const).some(hasChanged);
  return {
    ...row,
    ...(isRenamed && { rname: filedName(row) }),
    ...(hasChanged('rnl') && { rlbs: rnl, rkgs: (varcheck.getValidParseFloatValue(rnl) * KGS_IN_A_POUND).toFixed(2) }),
  };
}
