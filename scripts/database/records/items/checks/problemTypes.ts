import type { JobLine } from '#database/rows';

/** `letter` is the result of the item in the check. `column` of the item contains "Y" until the problem is solved. */
export const problemTypes = [
  { letter: 'M', flag: 'missing', column: 'rcmissing', name: 'Missing', solvedName: 'Found' },
  { letter: 'D', flag: 'notdelivered', column: 'rcnotdelivered', name: 'Not Delivered', solvedName: 'Delivered' },
  { letter: 'C', flag: 'notcollected', column: 'rcnotcollected', name: 'Not Collected', solvedName: 'Collected' },
] as const;

export const problemsOfItem = (line: Partial<JobLine>) => problemTypes.filter(({ column }) => line[column] === 'Y');
