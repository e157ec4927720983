import type { QuantityColumn } from '#records/items/materials/quantities';
import { getSetting, isSettingOn } from '#session/codes';
import { materialsState } from './materialsList';

/**
 * The quantities that each view of the materials page shows. Menus open the page as a list of the required or of the
 * used materials.
 */
const quantitiesByView = new Map<string, QuantityColumn[]>([
  ['', ['rcest', 'rcextra', 'rcact']],
  ['required', ['rcest', 'rcextra', 'rcout']],
  ['used', ['rcest', 'rcout', 'rcact', 'rcunits']],
]);

/** Whether the crew shows the page to the customer. Then it has quantities and prices, but no buttons. */
export const isClient = (): boolean => materialsState.view === 'client';

export const visibleQuantityColumns = (): QuantityColumn[] => quantitiesByView.get(materialsState.view) ?? ['rcout'];

/**
 * Whether prices are visible: always if the crew shows the page to the customer, and for the crew if the office allows
 * it.
 */
export const isPriceVisible = (): boolean =>
  isClient() || (!!materialsState.job && isSettingOn('ShowMaterialSellPrice'));

/** Whether only the office, and not the crew, decides which materials a job needs, and how many of them. */
const areRequiredMaterialsFixedByOffice = (): boolean =>
  getSetting('MaterialsRequiredNonEditable').value.toLowerCase() === 'yes';

/** Whether the crew can't add or edit materials, because the page lists what the office has decided. */
export const isReadOnly = (): boolean => areRequiredMaterialsFixedByOffice() && materialsState.view === 'required';

/** Whether the office lets the crew edit the estimated or the used quantities. */
const isEditingAllowed = (kind: 'est' | 'act'): boolean =>
  [kind, 'both', ''].includes(getSetting('InventoryEditMaterialValues').value.toLowerCase());

/**
 * Whether the user can increase a quantity by a tap in the list of materials. If the app has calculated a material from
 * the inventory (`isFromInventory`), its estimated, extra and used quantities can only be changed in the inventory.
 * What the crew takes out of the store (`rcout`) can only be changed in the list of required materials.
 */
export function canIncrementQuantity(column: QuantityColumn, isFromInventory: boolean): boolean {
  const isReturned = column === 'rcunits';
  const isTakenOut = column === 'rcout';
  const isExtra = column === 'rcextra';
  const isEstimated = column === 'rcest';
  if (isReturned) return true;
  if (isTakenOut) return materialsState.view === 'required' && !areRequiredMaterialsFixedByOffice();
  if (isFromInventory) return false;
  return isExtra ? !areRequiredMaterialsFixedByOffice() : isEditingAllowed(isEstimated ? 'est' : 'act');
}

/** Whether the user can edit a quantity in the form of a material. This depends on the view from which they open it. */
export function canEditQuantity(column: QuantityColumn): boolean {
  const { view } = materialsState;
  const isEstimated = column === 'rcest';
  const isUsed = column === 'rcact';
  const isReturned = column === 'rcunits';
  if (isEstimated) return view === '' && isEditingAllowed('est');
  if (isUsed) return view !== 'required' && isEditingAllowed('act');
  return view === (isReturned ? 'used' : 'required');
}
