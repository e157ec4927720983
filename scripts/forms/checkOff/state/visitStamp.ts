import type { CheckSummary } from '#records/items/checks/checkCounts';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';

/** A state at a diary entry's check, with who, when and where. */
export const stampOf = (clcheckedoff: string, check: Partial<CheckSummary> = {}) => ({
  clcheckedoff,
  clchecklocation: check.checkLocation ?? '',
  cldate: current.diary.dddate || dates.toDefault(),
  clddtime: current.diary.ddtime || dates.toLongTime(),
  clcheckby: check.checkBy || current.user.ccode,
  clcheckname: check.checkType ?? '',
});
