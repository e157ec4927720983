import type { JobLine } from '#database/rows';

/**
 * The problems that the crew can report for an item in an inventory check, such as "Missing". `letter` is stored as the
 * result of the item in this check. `column` of the item contains "Y" until the problem is solved.
 */
export const problemTypes = [
  { letter: 'M', flag: 'missing', column: 'rcmissing', name: 'Missing', solvedName: 'Found' },
  { letter: 'D', flag: 'notdelivered', column: 'rcnotdelivered', name: 'Not Delivered', solvedName: 'Delivered' },
  { letter: 'C', flag: 'notcollected', column: 'rcnotcollected', name: 'Not Collected', solvedName: 'Collected' },
] as const;

/** Returns the problems of an item that are not solved yet, such as "Missing". */
export const problemsOfItem = (line: Partial<JobLine>) => problemTypes.filter(({ column }) => line[column] === 'Y');
