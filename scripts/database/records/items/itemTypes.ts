/** The values of `rctype` that the lines of an inventory have, as a filter for `remcost.get`. */
export const ITEM_TYPES = 'Furniture,Object,Packing';
