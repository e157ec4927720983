import type { JobLine } from '#database/rows';

/** The description of a voided item. A voided item isn't deleted, because its number has to be accounted for. */
export const VOIDED = 'Item Voided';

export const isVoided = ({ rcdesc }: Partial<Pick<JobLine, 'rcdesc'>>): boolean => rcdesc === VOIDED;

/** The destination (column `rcto`) of items that stay where they are. */
export const NOT_GOING = 'Not Going';
