import { storage } from '#device/storage';
import { getBufferList, getSetting, isYes, parameter } from '#session/codes';
import { drawable } from '#session/current';
import type { CodeRow } from '#session/rows';
import { varcheck } from '#values/varcheck';
import type { Mode } from './line';

export const screen = drawable({
  isPhone: false,
  /** Asset management counts as "A". */
  mode: 'E' as Mode,
  isAssets: false,
  /** On a phone: the catalogue stands in the place of the list. */
  isAdding: false,
});

/** Forgotten at each login. */
const MODE = 'inventoryMode';

/** The first inventory after a login opens as the office has set it, the others as the user has left the last one. */
export function usualMode(): Mode {
  const usual = getSetting('InventoryDefaultType').value === 'Actual' ? 'A' : 'E';
  return (storage.get(MODE) ?? usual) === 'A' ? 'A' : 'E';
}

export function setMode(mode: Mode): void {
  storage.set(MODE, mode);
  screen.mode = mode;
}

/** The office's settings that several parts of the screen ask for. Read while drawing, they follow. */
export const uses = {
  lots: () => isYes('InventoryUseLotTag'),
  barcodes: () => isYes('InventoryUseBarcodes'),
  /** Otherwise a scanned code is the item number. */
  barcodeColumn: () => isYes('UseBarcodeField'),
  vehicles: () => varcheck.match(parameter('VehiclesInInventory'), 'Y'),
  editorAfterAdd: () => isYes('ShowEditorAddingInventory'),
  conditionAfterAdd: () => isYes('ShowConditionAddingInventory'),
  packingAfterAdd: () => isYes('ShowPackingAddingInventory'),
};

/** The pack methods that a line steps through, such as "Disassemble" and "Assemble". */
export const assembleCycle = (): CodeRow[] =>
  getBufferList('Pack Method')
    .filter(({ cdefault }) => cdefault === 'M')
    .toSorted((a, b) => Number(a.csort > b.csort) - Number(a.csort < b.csort));

export const hasSideLists = (): boolean => !screen.isPhone && !screen.isAssets && isYes('ShowSideRooms');
