import type { Remcost } from '#database/rows';

/** The description of a voided line. A voided line isn't deleted, because its number has to be accounted for. */
export const VOIDED = 'Item Voided';

/** Whether a line is voided. Only its description says so. */
export const isVoided = ({ rcdesc }: Partial<Pick<Remcost, 'rcdesc'>>): boolean => rcdesc === VOIDED;

/** The destination (column `rcto`) of items that stay where they are. */
export const NOT_GOING = 'Not Going';
