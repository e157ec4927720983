import type { QuantityColumn } from '#records/items/materials/quantities';
import { getSetting, isSettingOn } from '#session/codes';
import { materials } from './materialsList';

const views = new Map<string, QuantityColumn[]>([
  ['', ['rcest', 'rcextra', 'rcact']],
  ['required', ['rcest', 'rcextra', 'rcout']],
  ['used', ['rcest', 'rcout', 'rcact', 'rcunits']],
]);

export const isClient = (): boolean => materials.view === 'client';

export const visibleQuantities = (): QuantityColumn[] => views.get(materials.view) ?? ['rcout'];

export const isPriceVisible = (): boolean => isClient() || (!!materials.job && isSettingOn('ShowMaterialSellPrice'));

const isFixed = (): boolean => getSetting('MaterialsRequiredNonEditable').value.toLowerCase() === 'yes';

/** What is required is the office's to say, where it wishes so. */
export const isReadOnly = (): boolean => isFixed() && materials.view === 'required';

const allows = (kind: 'est' | 'act'): boolean =>
  [kind, 'both', ''].includes(getSetting('InventoryEditMaterialValues').value.toLowerCase());

/** Of the quantities shown, those that a tap raises. What follows from the inventory is changed there. */
export function canIncrementQuantity(column: QuantityColumn, isFromInventory: boolean): boolean {
  if (column === 'rcunits') return true;
  if (column === 'rcout') return materials.view === 'required' && !isFixed();
  if (isFromInventory) return false;
  return column === 'rcextra' ? !isFixed() : allows(column === 'rcest' ? 'est' : 'act');
}

/** The quantities that the form takes. */
export function canEditQuantity(column: QuantityColumn): boolean {
  const { view } = materials;
  if (column === 'rcest') return view === '' && allows('est');
  if (column === 'rcact') return view !== 'required' && allows('act');
  return view === (column === 'rcunits' ? 'used' : 'required');
}
