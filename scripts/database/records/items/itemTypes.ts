/** The types of inventory lines (column `rctype`), as a filter for `remcost.get`. */
export const ITEM_TYPES = 'Furniture,Object,Packing';
