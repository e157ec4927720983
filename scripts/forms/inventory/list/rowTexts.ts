import { computed } from '@preact/signals-core';
import { isVoided } from '#records/items/voided';
import { getSetting, isSettingOn } from '#session/codes';
import { measures, preferredWeightUnit } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { completeWeights } from '#values/units';
import { varcheck } from '#values/varcheck';
import { destColour, lotColour } from '../places/destColour';
import { type InventoryItem, isProduct } from '../state/line';
import { inventoryItems } from '../state/lines';
import { inventoryState } from '../state/screen';
import { shortenDestination } from '../totals/sums';
import { getGroupColumn } from './sortAndGroup';

/** Returns the weight if the user prefers weights. Otherwise returns the volume, in their unit. */
export function formatWeightOrVolume(volume: string, kilograms: string, pounds: string): string {
  const preferredWeight = preferredWeightUnit();
  const [Kgs, Lbs] = completeWeights(kilograms, pounds);
  const value = preferredWeight ? { Kgs, Lbs }[preferredWeight] : measures.calcVolume(volume, true);
  const decimals = getSetting('InventoryVolumeNoDec').check('yes') ? 0 : 2;
  return strings.num(varcheck.getValidParseFloatValue(value).toFixed(decimals));
}

export const formatTotal = (item: InventoryItem): string =>
  formatWeightOrVolume(item.rccubetot, item.rckgstotal, item.rclbstotal);

/**
 * The number of actual (not only estimated) items with each name. In asset management, these are the labelled items of
 * each product.
 */
const itemCounts = computed(() => {
  const counts = new Map<string, number>();
  for (const { rcactuals, rcdesc: name } of inventoryItems.list.rows) {
    const isActual = rcactuals === 'A';
    if (isActual) counts.set(name, (counts.get(name) ?? 0) + 1);
  }
  return counts;
});

/**
 * Returns the quantity of an item as the inventory list shows it. For a product in asset management, it is the number
 * of labelled items and of all items, such as "3/10".
 */
export function formatQuantity(item: InventoryItem): string {
  const { rcest: storedQuantity, rcdesc: name } = item;
  const quantity = varcheck.isNum(storedQuantity) ? storedQuantity : '0';
  return isProduct(item) ? `${itemCounts.value.get(name) ?? 0}/${quantity}` : quantity;
}

const hasLots = computed(() => inventoryItems.list.rows.some(({ rclot }) => rclot));

/**
 * Returns the colour that the inventory list shows beside an item: the colour of its lot of labels or, if no item in
 * the list has a lot, the colour of its destination.
 */
export function getItemColour(item: InventoryItem): string {
  const { rclot: lot, rcto: destination } = item;
  if (lot) return lotColour(lot);
  if (isVoided(item)) return 'LightGray';
  return hasLots.value ? '' : destColour(destination);
}

/**
 * Returns the destination and the room of an item, such as "Store · Hall". Leaves out the one that is already in the
 * heading above the item. In asset management, returns the colour of the item instead.
 */
function getRoomDest({ rcroom: room, rcto: destination, rcitemcolour: colour }: InventoryItem): string {
  if (inventoryState.isAssetJob) return colour;
  const isGroupedByDestination = getGroupColumn() === 'rcto';
  const isGroupedByRoom = getGroupColumn() === 'rcroom';
  const names = [!isGroupedByDestination && shortenDestination(destination), !isGroupedByRoom && room];
  return names.flatMap((name) => (name ? translate(name.trim()) : [])).join(' · ');
}

/** Matches each material with its quantity in "Wrap (2),Carton, large (1)". */
const MATERIAL_WITH_QUANTITY = /(.+?) \(([\d.]+)\)(?:, ?|$)/g;

/**
 * Translates the packing materials of an item: "Wrap (2),Carton, large (1)" becomes "Folie (2), Karton, groß (1)" in
 * German. If the office allows only one material for each item, the text is only the name of this material.
 */
function translatePacking(packing: string): string {
  const materials = [...packing.matchAll(MATERIAL_WITH_QUANTITY)];
  const isListOfMaterials = materials.map(([match]) => match).join('') === packing;
  if (!isListOfMaterials) return translate(packing);
  return materials
    .map(([, name = '', quantity = '']) => `${translate(name)} (${quantity.replace(/\.0+$/, '')})`)
    .join(', ');
}

/** Returns the condition of an item at the origin and at the destination. */
const getConditions = ({
  rccondition: originCondition,
  rccurrentcondition: destinationCondition,
}: InventoryItem): string[] => [
  originCondition,
  destinationCondition && `${translate('Condition Dest')}: ${destinationCondition}`,
];

/**
 * Returns the details below the name of an item in the inventory list, such as "Store · Hall · Dented". They include
 * the condition of the item if the setting with the name `conditionSetting` is on.
 */
export function formatDetails(item: InventoryItem, conditionSetting: string): string {
  const { rcbarcode: barcode, rcpacktype: packingMaterials } = item;
  const details = [
    getRoomDest(item),
    !isProduct(item) && barcode,
    isSettingOn('InventoryShowPacking') && translatePacking(packingMaterials),
    ...(isSettingOn(conditionSetting) && !isProduct(item) ? getConditions(item) : []),
  ];
  return details.filter(Boolean).join(' · ');
}
