import type { Diary } from '#database/rows';

export type EntryWithKind = Pick<Diary, 'ddkeyaction' | 'ddtype'>;

/** Returns what is done at a diary entry, as the office calls it, such as "Uplift" or "Delivery". */
export const entryKindOf = ({ ddkeyaction, ddtype }: EntryWithKind): string => ddkeyaction || ddtype;

/** Whether the kind of a diary entry, or the name of a check, speaks of a delivery. */
export const isDeliveryName = (name: string): boolean => /deliver/i.test(name);

/**
 * Whether the items arrive at their destination at this diary entry. A damage that is found now wasn't there when they
 * were collected.
 */
export const isDelivery = (entry: EntryWithKind): boolean => isDeliveryName(entryKindOf(entry));
