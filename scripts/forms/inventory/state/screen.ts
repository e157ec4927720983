import { storage } from '#device/storage';
import { getBufferList, getParameter, getSetting, isSettingOn } from '#session/codes';
import { createState } from '#session/current';
import type { ReferenceRow } from '#session/rows';
import { INVENTORY_MODE_KEY } from '#session/storageKeys';
import { varcheck } from '#values/varcheck';
import type { InventoryMode } from './line';

export const inventoryState = createState({
  isPhone: false,
  /** "E" lists the estimated items, "A" the actual ones. In asset management, it is always "A", and lists both. */
  mode: 'E' as InventoryMode,
  /** The inventory has the products of a corporate client, and their items. */
  isAssetJob: false,
  /** On a phone, the open catalogue covers the list. On a wider screen, both are always visible, and this is false. */
  isCatalogueOpen: false,
});

/** After signing in, the default of the office counts until the user selects another mode. */
export function getInitialMode(): InventoryMode {
  const officeDefault = getSetting('InventoryDefaultType').value === 'Actual' ? 'A' : 'E';
  const lastMode = storage.get(INVENTORY_MODE_KEY);
  return (lastMode ?? officeDefault) === 'A' ? 'A' : 'E';
}

export function setMode(mode: InventoryMode): void {
  storage.set(INVENTORY_MODE_KEY, mode);
  inventoryState.mode = mode;
}

export const inventorySettings = {
  hasLots: () => isSettingOn('InventoryUseLotTag'),
  /** Whether labels can be scanned. */
  hasBarcodes: () => isSettingOn('InventoryUseBarcodes'),
  /** If this is false, a scanned code becomes the item number. */
  hasBarcodeColumn: () => isSettingOn('UseBarcodeField'),
  hasVehicles: () => varcheck.match(getParameter('VehiclesInInventory'), 'Y'),
  // These dialogs can open by themselves for each new item.
  shouldOpenEditor: () => isSettingOn('ShowEditorAddingInventory'),
  shouldAskCondition: () => isSettingOn('ShowConditionAddingInventory'),
  shouldAskPacking: () => isSettingOn('ShowPackingAddingInventory'),
};

/**
 * A button of each item switches between these pack methods, such as "Disassemble" and "Assemble". The office marks
 * them with "M".
 */
export const getAssembleMethods = (): ReferenceRow[] =>
  getBufferList('Pack Method')
    .filter(({ cdefault: kind }) => kind === 'M')
    .toSorted((a, b) => Number(a.csort > b.csort) - Number(a.csort < b.csort));

/** A phone has no space for the lists of rooms and destinations beside the inventory. */
export const hasSideLists = (): boolean =>
  !inventoryState.isPhone && !inventoryState.isAssetJob && isSettingOn('ShowSideRooms');
