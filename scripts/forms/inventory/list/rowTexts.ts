import { computed } from '@preact/signals-core';
import { isVoided } from '#records/items/voided';
import { getSetting, isSettingOn } from '#session/codes';
import { measures, preferredWeightUnit } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { removeZeroDecimals } from '#values/numbers';
import { completeWeights } from '#values/units';
import { varcheck } from '#values/varcheck';
import { destColour, lotColour } from '../places/destColour';
import { type InventoryItem, isProduct } from '../state/line';
import { inventoryItems } from '../state/lines';
import { inventoryState } from '../state/screen';
import { shortenDestination } from '../totals/sums';
import { getGroupColumn } from './sortAndGroup';

export function formatWeightOrVolume(volume: string, kilograms: string, pounds: string): string {
  const preferredWeight = preferredWeightUnit();
  const [Kgs, Lbs] = completeWeights(kilograms, pounds);
  const value = preferredWeight ? { Kgs, Lbs }[preferredWeight] : measures.calcVolume(volume, true);
  const decimals = getSetting('InventoryVolumeNoDec').check('yes') ? 0 : 2;
  return strings.num(varcheck.getValidParseFloatValue(value).toFixed(decimals));
}

export const formatTotal = (item: InventoryItem): string =>
  formatWeightOrVolume(item.rccubetot, item.rckgstotal, item.rclbstotal);

/** In asset management, this is how many labelled items each product has, by its name. */
const itemCounts = computed(() => {
  const counts = new Map<string, number>();
  for (const { rcactuals, rcdesc: name } of inventoryItems.list.rows) {
    const isActual = rcactuals === 'A';
    if (isActual) counts.set(name, (counts.get(name) ?? 0) + 1);
  }
  return counts;
});

/** For a product, returns the number of its labelled items and of all its items, such as "3/10". */
export function formatQuantity(item: InventoryItem): string {
  const { rcest: storedQuantity, rcdesc: name } = item;
  const quantity = varcheck.isNum(storedQuantity) ? storedQuantity : '0';
  return isProduct(item) ? `${itemCounts.value.get(name) ?? 0}/${quantity}` : quantity;
}

const hasLots = computed(() => inventoryItems.list.rows.some(({ rclot }) => rclot));

/** If no item in the list has a lot, the colours show the destinations. */
export function getItemColour(item: InventoryItem): string {
  const { rclot: lot, rcto: destination } = item;
  if (lot) return lotColour(lot);
  if (isVoided(item)) return 'LightGray';
  return hasLots.value ? '' : destColour(destination);
}

/** Leaves out what is already in the heading above the item. */
function getRoomDest({ rcroom: room, rcto: destination, rcitemcolour: colour }: InventoryItem): string {
  if (inventoryState.isAssetJob) return colour;
  const isGroupedByDestination = getGroupColumn() === 'rcto';
  const isGroupedByRoom = getGroupColumn() === 'rcroom';
  const names = [!isGroupedByDestination && shortenDestination(destination), !isGroupedByRoom && room];
  return names.flatMap((name) => (name ? translate(name.trim()) : [])).join(' · ');
}

/** Matches each material with its quantity in "Wrap (2),Carton, large (1)". */
const MATERIAL_WITH_QUANTITY = /(.+?) \(([\d.]+)\)(?:, ?|$)/g;

/** If an item can have only one material, the text is only the name of the material. */
function translatePacking(packing: string): string {
  const materials = [...packing.matchAll(MATERIAL_WITH_QUANTITY)];
  const isListOfMaterials = materials.map(([match]) => match).join('') === packing;
  if (!isListOfMaterials) return translate(packing);
  return materials
    .map(([, name = '', quantity = '']) => `${translate(name)} (${removeZeroDecimals(quantity)})`)
    .join(', ');
}

const getConditions = ({
  rccondition: originCondition,
  rccurrentcondition: destinationCondition,
}: InventoryItem): string[] => [
  originCondition,
  destinationCondition && `${translate('Condition Dest')}: ${destinationCondition}`,
];

/** `conditionSetting` is the name of the setting that shows the condition. */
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
