import type { QuantityColumn } from '#records/items/materials/quantities';
import { getSetting, isSettingOn } from '#session/codes';
import { materialsState } from './materialsList';

/*
 * Each view of the page shows other quantities. The office's menus open the page with `view=required` or `view=used`,
 * so these names have to stay. The office's settings can forbid some of the changes:
 *
 * | View       | Quantities in the list               | A tap increases             | The form changes |
 * | ---------- | ------------------------------------ | --------------------------- | ---------------- |
 * | (empty)    | estimated, extra, used               | estimated, extra, used      | estimated, used  |
 * | "required" | estimated, extra, taken out          | estimated, extra, taken out | extra, taken out |
 * | "used"     | estimated, taken out, used, returned | estimated, used, returned   | used, returned   |
 * | "client"   | taken out                            | nothing                     | nothing          |
 *
 * If the app has calculated a material from the inventory, a tap can only increase what is taken out or returned.
 */

const quantitiesByView = new Map<string, QuantityColumn[]>([
  ['', ['rcest', 'rcextra', 'rcact']],
  ['required', ['rcest', 'rcextra', 'rcout']],
  ['used', ['rcest', 'rcout', 'rcact', 'rcunits']],
]);

/** The crew shows the page to the customer, so it has no buttons. */
export const isClient = (): boolean => materialsState.view === 'client';

export const visibleQuantityColumns = (): QuantityColumn[] => quantitiesByView.get(materialsState.view) ?? ['rcout'];

export const isPriceVisible = (): boolean =>
  isClient() || (!!materialsState.job && isSettingOn('ShowMaterialSellPrice'));

const areRequiredMaterialsFixedByOffice = (): boolean =>
  getSetting('MaterialsRequiredNonEditable').value.toLowerCase() === 'yes';

export const isReadOnly = (): boolean => areRequiredMaterialsFixedByOffice() && materialsState.view === 'required';

/** "est" are the estimated quantities, "act" the used ones. */
const isEditingAllowed = (kind: 'est' | 'act'): boolean =>
  [kind, 'both', ''].includes(getSetting('InventoryEditMaterialValues').value.toLowerCase());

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

export function canEditQuantity(column: QuantityColumn): boolean {
  const { view } = materialsState;
  const isEstimated = column === 'rcest';
  const isUsed = column === 'rcact';
  const isReturned = column === 'rcunits';
  if (isEstimated) return view === '' && isEditingAllowed('est');
  if (isUsed) return view !== 'required' && isEditingAllowed('act');
  return view === (isReturned ? 'used' : 'required');
}
