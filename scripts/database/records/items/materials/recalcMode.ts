import { getSetting } from '#session/codes';
import { isParameter } from '../itemDates';

/** Which inventory lines the packing materials follow. */
export const recalcMode = (): string =>
  isParameter('AutoPacking', 'y') ? 'both' : getSetting('InventoryTypeMaterialRecalc').value.toLowerCase();
