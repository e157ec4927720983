import type { Diary } from '#database/rows';

export type Kinded = Pick<Diary, 'ddkeyaction' | 'ddtype'>;

/** What is done at a visit, in the office's words. */
export const kindOf = ({ ddkeyaction, ddtype }: Kinded): string => ddkeyaction || ddtype;

/** Whether the goods arrive at this visit: what is found out about them now wasn't so when they were fetched. */
export const isDelivery = (entry: Kinded): boolean => /deliver/i.test(kindOf(entry));
