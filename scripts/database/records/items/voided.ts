import type { Remcost } from '#database/rows';

/** A voided line stays, so that its number is accounted for. This description is all that marks it. */
export const VOIDED = 'Item Voided';

export const isVoided = ({ rcdesc }: Partial<Pick<Remcost, 'rcdesc'>>): boolean => rcdesc === VOIDED;

/** Where goods "go" that stay where they are. */
export const NOT_GOING = 'Not Going';
