import type { DiaryEntry } from '#database/rows';

export type EntryWithKind = Pick<DiaryEntry, 'ddkeyaction' | 'ddtype'>;

/** Returns a kind such as "Uplift" or "Delivery". */
export const entryKindOf = ({ ddkeyaction: kind, ddtype: type }: EntryWithKind): string => kind || type;

/** The name is the kind of a diary entry, or the name of an inventory check such as "Loading". */
export const isDeliveryName = (name: string): boolean => /deliver/i.test(name);

export const isDelivery = (entry: EntryWithKind): boolean => isDeliveryName(entryKindOf(entry));
