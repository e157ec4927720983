import type { DiaryEntry } from '#database/rows';

export type EntryWithKind = Pick<DiaryEntry, 'ddkeyaction' | 'ddtype'>;

/** Returns what the crew does at a diary entry, such as "Uplift" or "Delivery". */
export const entryKindOf = ({ ddkeyaction: kind, ddtype: type }: EntryWithKind): string => kind || type;

/** Whether the kind of a diary entry, or the name of an inventory check such as "Loading", is that of a delivery. */
export const isDeliveryName = (name: string): boolean => /deliver/i.test(name);

/** Whether the crew delivers the items of the job at this diary entry. */
export const isDelivery = (entry: EntryWithKind): boolean => isDeliveryName(entryKindOf(entry));
