import type { Diary } from '#database/rows';

export type Kinded = Pick<Diary, 'ddkeyaction' | 'ddtype'>;

/** What is done at a visit, in the office's words. */
export const visitKind = ({ ddkeyaction, ddtype }: Kinded): string => ddkeyaction || ddtype;

/** Of a visit's kind, or of a check's name. */
export const meansDelivery = (name: string): boolean => /deliver/i.test(name);

/** Whether the goods arrive at this visit: what is found out about them now wasn't so when they were fetched. */
export const isDelivery = (entry: Kinded): boolean => meansDelivery(visitKind(entry));
