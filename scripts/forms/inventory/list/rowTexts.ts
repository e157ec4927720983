import { computed } from '@preact/signals-core';
import { isVoided } from '#records/items/voided';
import { getSetting, isSettingOn } from '#session/codes';
import { measures, preferredWeightUnit } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { completeWeights } from '#values/units';
import { varcheck } from '#values/varcheck';
import { destColour, lotColour } from '../places/destColour';
import { isProduct, type Line } from '../state/line';
import { lines } from '../state/lines';
import { inventoryState } from '../state/screen';
import { shortenDestination } from '../totals/sums';
import { getGroupColumn } from './sortAndGroup';

/** The weight that the user has chosen to see, or else the volume in his unit. */
export function formatWeightOrVolume(volume: string, kilograms: string, pounds: string): string {
  const weight = preferredWeightUnit();
  const [Kgs, Lbs] = completeWeights(kilograms, pounds);
  const value = weight ? { Kgs, Lbs }[weight] : measures.calcVolume(volume, true);
  const decimals = getSetting('InventoryVolumeNoDec').check('yes') ? 0 : 2;
  return strings.num(varcheck.getValidParseFloatValue(value).toFixed(decimals));
}

export const formatTotal = (line: Line): string =>
  formatWeightOrVolume(line.rccubetot, line.rckgstotal, line.rclbstotal);

const itemCounts = computed(() => {
  const counts = new Map<string, number>();
  for (const { rcactuals, rcdesc } of lines.list.rows) {
    if (rcactuals === 'A') counts.set(rcdesc, (counts.get(rcdesc) ?? 0) + 1);
  }
  return counts;
});

/** A product says how many of its items are labelled, and how many there should be. */
export function formatQuantity(line: Line): string {
  const quantity = varcheck.isNum(line.rcest) ? line.rcest : '0';
  return isProduct(line) ? `${itemCounts.value.get(line.rcdesc) ?? 0}/${quantity}` : quantity;
}

const hasLots = computed(() => lines.list.rows.some(({ rclot }) => rclot));

/** Where lots are in use, the colours are theirs alone. */
export function getLineColour(line: Line): string {
  if (line.rclot) return lotColour(line.rclot);
  if (isVoided(line)) return 'LightGray';
  return hasLots.value ? '' : destColour(line.rcto);
}

/** Where a line is, as far as its group's header doesn't say so. */
function getRoomDest({ rcroom, rcto, rcitemcolour }: Line): string {
  if (inventoryState.isAssetJob) return rcitemcolour;
  const names = [getGroupColumn() !== 'rcto' && shortenDestination(rcto), getGroupColumn() !== 'rcroom' && rcroom];
  return names.flatMap((name) => (name ? translate(name.trim()) : [])).join(' · ');
}

const COUNTED = /(.+?) \(([\d.]+)\)(?:, ?|$)/g;

/** "Wrap (2), Carton, large (1)" in the user's language; where an item has one material only, its name stands alone. */
function packingText(stored: string): string {
  const packs = [...stored.matchAll(COUNTED)];
  if (packs.map(([whole]) => whole).join('') !== stored) return translate(stored);
  return packs
    .map(([, name = '', quantity = '']) => `${translate(name)} (${quantity.replace(/\.0+$/, '')})`)
    .join(', ');
}

const conditionsOf = ({ rccondition, rccurrentcondition }: Line): string[] => [
  rccondition,
  rccurrentcondition && `${translate('Condition Dest')}: ${rccurrentcondition}`,
];

/** What stands beneath a line's description. */
export function formatDetails(line: Line, conditionSetting: string): string {
  const details = [
    getRoomDest(line),
    !isProduct(line) && line.rcbarcode,
    isSettingOn('InventoryShowPacking') && packingText(line.rcpacktype),
    ...(isSettingOn(conditionSetting) && !isProduct(line) ? conditionsOf(line) : []),
  ];
  return details.filter(Boolean).join(' · ');
}
