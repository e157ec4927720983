import { storage } from '#device/storage';
import { getBufferList, getParameter, getSetting, isSettingOn } from '#session/codes';
import { createState } from '#session/current';
import type { ReferenceRow } from '#session/rows';
import { INVENTORY_MODE_KEY } from '#session/storageKeys';
import { varcheck } from '#values/varcheck';
import type { InventoryMode } from './line';

export const inventoryState = createState({
  isPhone: false,
  /** Whether the screen shows estimated or actual items. In asset management, it is always "A". */
  mode: 'E' as InventoryMode,
  /** Whether the job is one of asset management, whose inventory consists of products and their items. */
  isAssetJob: false,
  /** On a phone, the catalogue covers the list while it is open. */
  isCatalogueOpen: false,
});

/**
 * Returns whether the inventory opens with the estimated ("E") or the actual items ("A"): with those that the user has
 * selected last or, after signing in, with the default of the office.
 */
export function getInitialMode(): InventoryMode {
  const officeDefault = getSetting('InventoryDefaultType').value === 'Actual' ? 'A' : 'E';
  const lastMode = storage.get(INVENTORY_MODE_KEY);
  return (lastMode ?? officeDefault) === 'A' ? 'A' : 'E';
}

/** Switches between the estimated ("E") and the actual items ("A"). */
export function setMode(mode: InventoryMode): void {
  storage.set(INVENTORY_MODE_KEY, mode);
  inventoryState.mode = mode;
}

/** The office's settings for the inventory. Markup that reads them is drawn again when they change. */
export const inventorySettings = {
  /** Whether the numbered labels come in lots, each with a colour and a number. */
  hasLots: () => isSettingOn('InventoryUseLotTag'),
  hasBarcodes: () => isSettingOn('InventoryUseBarcodes'),
  /** Whether a scanned code is stored as a barcode. Otherwise it becomes the item number. */
  hasBarcodeColumn: () => isSettingOn('UseBarcodeField'),
  hasVehicles: () => varcheck.match(getParameter('VehiclesInInventory'), 'Y'),
  // Whether these dialogs open automatically for each new item.
  shouldOpenEditor: () => isSettingOn('ShowEditorAddingInventory'),
  shouldAskCondition: () => isSettingOn('ShowConditionAddingInventory'),
  shouldAskPacking: () => isSettingOn('ShowPackingAddingInventory'),
};

/**
 * Each item has a button that switches between some pack methods, such as "Disassemble" and "Assemble". Returns these
 * methods, which the office has marked with "M".
 */
export const getAssembleMethods = (): ReferenceRow[] =>
  getBufferList('Pack Method')
    .filter(({ cdefault: kind }) => kind === 'M')
    .toSorted((a, b) => Number(a.csort > b.csort) - Number(a.csort < b.csort));

/** Whether the rooms and destinations are listed beside the inventory. A phone has no space for them. */
export const hasSideLists = (): boolean =>
  !inventoryState.isPhone && !inventoryState.isAssetJob && isSettingOn('ShowSideRooms');
