import type { Remcost } from '#database/rows';

/**
 * The problems that a check can find with an item, in the order in which they are listed. `letter` is stored as the
 * result of the check, and `column` of the item is "Y" until the problem is solved.
 */
export const problemTypes = [
  { letter: 'M', flag: 'missing', column: 'rcmissing', name: 'Missing', solvedName: 'Found' },
  { letter: 'D', flag: 'notdelivered', column: 'rcnotdelivered', name: 'Not Delivered', solvedName: 'Delivered' },
  { letter: 'C', flag: 'notcollected', column: 'rcnotcollected', name: 'Not Collected', solvedName: 'Collected' },
] as const;

/** Returns the problems of an item that no later check has solved. */
export const problemsOfItem = (line: Partial<Remcost>) => problemTypes.filter(({ column }) => line[column] === 'Y');
