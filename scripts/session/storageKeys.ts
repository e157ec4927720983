/** The device remembers here whether the inventory was last open as an estimate ("E") or as the actual one ("A"). */
export const INVENTORY_MODE_KEY = 'inventoryMode';
