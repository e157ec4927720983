import type { Diary } from '#database/rows';

export type EntryWithKind = Pick<Diary, 'ddkeyaction' | 'ddtype'>;

/** What is done at a visit, in the office's words. */
export const entryKindOf = ({ ddkeyaction, ddtype }: EntryWithKind): string => ddkeyaction || ddtype;

/** Of a visit's kind, or of a check's name. */
export const isDeliveryName = (name: string): boolean => /deliver/i.test(name);

/** Whether the goods arrive at this visit: what is found out about them now wasn't so when they were fetched. */
export const isDelivery = (entry: EntryWithKind): boolean => isDeliveryName(entryKindOf(entry));
