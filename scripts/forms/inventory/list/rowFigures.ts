import { computed } from '@preact/signals-core';
import { isVoided } from '#records/items/voided';
import { getSetting, isYes } from '#session/codes';
import { measures, shownWeight } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { bothWeights } from '#values/units';
import { varcheck } from '#values/varcheck';
import { destColour, lotColour } from '../places/destColour';
import { isProduct, type Line } from '../state/line';
import { lines } from '../state/lines';
import { screen } from '../state/screen';
import { shortDest } from '../totals/sums';
import { groupColumn } from './arrangement';

/** The weight that the user has chosen to see, or else the volume in his unit. */
export function figure(volume: string, kilograms: string, pounds: string): string {
  const weight = shownWeight();
  const [Kgs, Lbs] = bothWeights(kilograms, pounds);
  const value = weight ? { Kgs, Lbs }[weight] : measures.calcVolume(volume, true);
  const decimals = getSetting('InventoryVolumeNoDec').check('yes') ? 0 : 2;
  return strings.num(varcheck.getValidParseFloatValue(value).toFixed(decimals));
}

export const totalOf = (line: Line): string => figure(line.rccubetot, line.rckgstotal, line.rclbstotal);

const itemCounts = computed(() => {
  const counts = new Map<string, number>();
  for (const { rcactuals, rcdesc } of lines.list.rows) {
    if (rcactuals === 'A') counts.set(rcdesc, (counts.get(rcdesc) ?? 0) + 1);
  }
  return counts;
});

/** A product says how many of its items are labelled, and how many there should be. */
export function quantityOf(line: Line): string {
  const quantity = varcheck.isNum(line.rcest) ? line.rcest : '0';
  return isProduct(line) ? `${itemCounts.value.get(line.rcdesc) ?? 0}/${quantity}` : quantity;
}

const hasLots = computed(() => lines.list.rows.some(({ rclot }) => rclot));

/** Where lots are in use, the colours are theirs alone. */
export function colourOf(line: Line): string {
  if (line.rclot) return lotColour(line.rclot);
  if (isVoided(line)) return 'LightGray';
  return hasLots.value ? '' : destColour(line.rcto);
}

/** Where a line is, as far as its group's header doesn't say so. */
function getRoomDest({ rcroom, rcto, rcitemcolour }: Line): string {
  if (screen.isAssets) return rcitemcolour;
  const names = [groupColumn() !== 'rcto' && shortDest(rcto), groupColumn() !== 'rcroom' && rcroom];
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
export function detailsOf(line: Line, conditionSetting: string): string {
  const details = [
    getRoomDest(line),
    !isProduct(line) && line.rcbarcode,
    isYes('InventoryShowPacking') && packingText(line.rcpacktype),
    ...(isYes(conditionSetting) && !isProduct(line) ? conditionsOf(line) : []),
  ];
  return details.filter(Boolean).join(' · ');
}
