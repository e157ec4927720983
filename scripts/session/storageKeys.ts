/** How the inventory was last open: as an estimate ("E") or as actually packed ("A"). */
export const INVENTORY_MODE_KEY = 'inventoryMode';
