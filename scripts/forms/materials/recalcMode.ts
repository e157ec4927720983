import { isParameter } from '#records/items/itemDates';
import { getSetting } from '#session/codes';

/** Which inventory lines the packing materials follow. */
export const recalcMode = (): string =>
  isParameter('AutoPacking', 'y') ? 'both' : getSetting('InventoryTypeMaterialRecalc').value.toLowerCase();
