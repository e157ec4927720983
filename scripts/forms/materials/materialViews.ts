import type { QuantityColumn } from '#records/items/materials/quantities';
import { getSetting, isSettingOn } from '#session/codes';
import { materialsState } from './materialsList';

/** The quantities that each view of the page shows. Menus open it as a list of the required or the used materials. */
const quantitiesByView = new Map<string, QuantityColumn[]>([
  ['', ['rcest', 'rcextra', 'rcact']],
  ['required', ['rcest', 'rcextra', 'rcout']],
  ['used', ['rcest', 'rcout', 'rcact', 'rcunits']],
]);

/** Whether the page is shown to the customer. They see the quantities and prices, but no buttons. */
export const isClient = (): boolean => materialsState.view === 'client';

export const visibleQuantityColumns = (): QuantityColumn[] => quantitiesByView.get(materialsState.view) ?? ['rcout'];

export const isPriceVisible = (): boolean =>
  isClient() || (!!materialsState.job && isSettingOn('ShowMaterialSellPrice'));

/** Whether only the office decides which materials are required. */
const areRequirementsFixed = (): boolean => getSetting('MaterialsRequiredNonEditable').value.toLowerCase() === 'yes';

export const isReadOnly = (): boolean => areRequirementsFixed() && materialsState.view === 'required';

/** Whether the office lets the crew edit the estimated or the used quantities. */
const isEditingAllowed = (kind: 'est' | 'act'): boolean =>
  [kind, 'both', ''].includes(getSetting('InventoryEditMaterialValues').value.toLowerCase());

/**
 * Whether a tap on a quantity in the list adds one. Estimated, extra and used quantities of materials that the app
 * calculates from the inventory can be changed only there.
 */
export function canIncrementQuantity(column: QuantityColumn, isFromInventory: boolean): boolean {
  if (column === 'rcunits') return true;
  if (column === 'rcout') return materialsState.view === 'required' && !areRequirementsFixed();
  if (isFromInventory) return false;
  return column === 'rcextra' ? !areRequirementsFixed() : isEditingAllowed(column === 'rcest' ? 'est' : 'act');
}

/** Whether the user can edit a quantity in the form of a material. This depends on the view from which they open it. */
export function canEditQuantity(column: QuantityColumn): boolean {
  const { view } = materialsState;
  if (column === 'rcest') return view === '' && isEditingAllowed('est');
  if (column === 'rcact') return view !== 'required' && isEditingAllowed('act');
  return view === (column === 'rcunits' ? 'used' : 'required');
}
