import { computed } from '@preact/signals-core';
import { isVoided } from '#records/items/voided';
import { getSetting, isSettingOn } from '#session/codes';
import { measures, preferredWeightUnit } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { completeWeights } from '#values/units';
import { varcheck } from '#values/varcheck';
import { destColour, lotColour } from '../places/destColour';
import { type InventoryLine, isProduct } from '../state/line';
import { inventoryLines } from '../state/lines';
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

export const formatTotal = (line: InventoryLine): string =>
  formatWeightOrVolume(line.rccubetot, line.rckgstotal, line.rclbstotal);

/** How many actual lines the list has of each name. In asset management, these are the labelled items of a product. */
const itemCounts = computed(() => {
  const counts = new Map<string, number>();
  for (const { rcactuals, rcdesc } of inventoryLines.list.rows) {
    if (rcactuals === 'A') counts.set(rcdesc, (counts.get(rcdesc) ?? 0) + 1);
  }
  return counts;
});

/**
 * Returns the quantity of a line. For a product, it is the number of labelled items and of all items, such as "3/10".
 */
export function formatQuantity(line: InventoryLine): string {
  const quantity = varcheck.isNum(line.rcest) ? line.rcest : '0';
  return isProduct(line) ? `${itemCounts.value.get(line.rcdesc) ?? 0}/${quantity}` : quantity;
}

const hasLots = computed(() => inventoryLines.list.rows.some(({ rclot }) => rclot));

/** Returns the colour of the lot, or else of the destination. If any line has a lot, colours are used only for lots. */
export function getLineColour(line: InventoryLine): string {
  if (line.rclot) return lotColour(line.rclot);
  if (isVoided(line)) return 'LightGray';
  return hasLots.value ? '' : destColour(line.rcto);
}

/** Returns the destination and room of a line. Leaves out the one by which the list is grouped. */
function getRoomDest({ rcroom, rcto, rcitemcolour }: InventoryLine): string {
  if (inventoryState.isAssetJob) return rcitemcolour;
  const names = [getGroupColumn() !== 'rcto' && shortenDestination(rcto), getGroupColumn() !== 'rcroom' && rcroom];
  return names.flatMap((name) => (name ? translate(name.trim()) : [])).join(' · ');
}

/** Matches each material with its quantity in "Wrap (2),Carton, large (1)". */
const MATERIAL_WITH_QUANTITY = /(.+?) \(([\d.]+)\)(?:, ?|$)/g;

/**
 * Translates the packing materials of a line: "Wrap (2),Carton, large (1)" becomes "Folie (2), Karton, groß (1)" in
 * German. If the office allows only one material for each item, the text is only its name.
 */
function translatePacking(packing: string): string {
  const materials = [...packing.matchAll(MATERIAL_WITH_QUANTITY)];
  const isListOfMaterials = materials.map(([match]) => match).join('') === packing;
  if (!isListOfMaterials) return translate(packing);
  return materials
    .map(([, name = '', quantity = '']) => `${translate(name)} (${quantity.replace(/\.0+$/, '')})`)
    .join(', ');
}

const getConditions = ({ rccondition, rccurrentcondition }: InventoryLine): string[] => [
  rccondition,
  rccurrentcondition && `${translate('Condition Dest')}: ${rccurrentcondition}`,
];

/**
 * Returns the text below the description of a line, such as "Store · Hall · Dented". The setting with the name
 * `conditionSetting` decides whether it includes the condition.
 */
export function formatDetails(line: InventoryLine, conditionSetting: string): string {
  const details = [
    getRoomDest(line),
    !isProduct(line) && line.rcbarcode,
    isSettingOn('InventoryShowPacking') && translatePacking(line.rcpacktype),
    ...(isSettingOn(conditionSetting) && !isProduct(line) ? getConditions(line) : []),
  ];
  return details.filter(Boolean).join(' · ');
}
