import type { Remcost } from '#database/rows';

/** What can be wrong with a piece, in the order in which it is told. */
export const problemTypes = [
  { letter: 'M', flag: 'missing', column: 'rcmissing', name: 'Missing', remedy: 'Found' },
  { letter: 'D', flag: 'notdelivered', column: 'rcnotdelivered', name: 'Not Delivered', remedy: 'Delivered' },
  { letter: 'C', flag: 'notcollected', column: 'rcnotcollected', name: 'Not Collected', remedy: 'Collected' },
] as const;

/** What a check has found wrong with the line, and none has put right since. */
export const problemsOfItem = (line: Partial<Remcost>) => problemTypes.filter(({ column }) => line[column] === 'Y');
