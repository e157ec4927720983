import { getSetting } from '#session/codes';
import { isParameter } from '#records/items/itemDates';

/** Which inventory lines the packing materials follow. */
export const recalcMode = (): string =>
  isParameter('AutoPacking', 'y') ? 'both' : getSetting('InventoryTypeMaterialRecalc').value.toLowerCase();
