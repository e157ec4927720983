import { storage } from '#device/storage';
import { getBufferList, getParameter, getSetting, isSettingOn } from '#session/codes';
import { createState } from '#session/current';
import type { CodeRow } from '#session/rows';
import { INVENTORY_MODE_KEY } from '#session/storageKeys';
import { varcheck } from '#values/varcheck';
import type { InventoryMode } from './line';

export const inventoryState = createState({
  isPhone: false,
  /** Asset management counts as "A". */
  mode: 'E' as InventoryMode,
  isAssetJob: false,
  /** On a phone: the catalogue stands in the place of the list. */
  isCatalogueOpen: false,
});

/** The first inventory after a login opens as the office has set it, the others as the user has left the last one. */
export function getInitialMode(): InventoryMode {
  const usual = getSetting('InventoryDefaultType').value === 'Actual' ? 'A' : 'E';
  return (storage.get(INVENTORY_MODE_KEY) ?? usual) === 'A' ? 'A' : 'E';
}

export function setMode(mode: InventoryMode): void {
  storage.set(INVENTORY_MODE_KEY, mode);
  inventoryState.mode = mode;
}

/** The office's settings that several parts of the screen ask for. Read while drawing, they follow. */
export const inventorySettings = {
  hasLots: () => isSettingOn('InventoryUseLotTag'),
  hasBarcodes: () => isSettingOn('InventoryUseBarcodes'),
  /** Otherwise a scanned code is the item number. */
  hasBarcodeColumn: () => isSettingOn('UseBarcodeField'),
  hasVehicles: () => varcheck.match(getParameter('VehiclesInInventory'), 'Y'),
  shouldOpenEditor: () => isSettingOn('ShowEditorAddingInventory'),
  shouldAskCondition: () => isSettingOn('ShowConditionAddingInventory'),
  shouldAskPacking: () => isSettingOn('ShowPackingAddingInventory'),
};

/** The pack methods that a line steps through, such as "Disassemble" and "Assemble". */
export const getAssembleMethods = (): CodeRow[] =>
  getBufferList('Pack Method')
    .filter(({ cdefault }) => cdefault === 'M')
    .toSorted((a, b) => Number(a.csort > b.csort) - Number(a.csort < b.csort));

export const hasSideLists = (): boolean =>
  !inventoryState.isPhone && !inventoryState.isAssetJob && isSettingOn('ShowSideRooms');
