/**
 * Comma-separated text, not an array, so a reader has to split it.
 */
export const ITEM_TYPES = 'Furniture,Object,Packing';
