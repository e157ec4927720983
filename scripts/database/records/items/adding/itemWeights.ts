import { getSetting, isParameterOn } from '#session/codes';
import { POUNDS_PER_KILOGRAM } from '#values/units';
import { varcheck } from '#values/varcheck';
import type { RawValue } from './itemRequest';

export interface Weights {
  rckgs?: RawValue;
  rclbs?: RawValue;
  rckgstotal?: RawValue;
  rclbstotal?: RawValue;
}

const toNumber = varcheck.getValidParseFloatValue;

function calculateFromTotal(row: Weights, before: Weights | undefined, quantity: number): Weights {
  const usesKilograms = getSetting('PreferredWeightDisplay').value === 'Kgs';
  const total = usesKilograms ? row.rckgstotal : row.rclbstotal;
  // Unchanged pounds aren't converted again, because rounding could change the stored kilograms.
  if (!varcheck.isNum(total) || (!usesKilograms && total === before?.rclbstotal)) return {};
  const kilograms = usesKilograms ? toNumber(total) : toNumber(total) / POUNDS_PER_KILOGRAM;
  const pounds = usesKilograms ? toNumber(total) * POUNDS_PER_KILOGRAM : toNumber(total);
  return {
    ...(usesKilograms ? { rclbstotal: pounds.toFixed(2) } : { rckgstotal: kilograms.toFixed(2) }),
    rckgs: (kilograms / quantity).toFixed(2),
    rclbs: (pounds / quantity).toFixed(2),
  };
}

/**
 * Returns nothing if the user hasn't changed the weight, because converting a stored weight again and again would
 * change it slightly each time.
 */
function getChangedWeights({ rckgs: kilograms, rclbs: pounds }: Weights, before: Weights | undefined): Weights {
  const isUnchanged = (now: RawValue, valueBefore: RawValue) =>
    toNumber(valueBefore) > 0 && (now === undefined || now === valueBefore);
  if (isUnchanged(kilograms, before?.rckgs) && isUnchanged(pounds, before?.rclbs)) return {};
  if (varcheck.isValid(kilograms))
    return { rckgs: kilograms, rclbs: (toNumber(kilograms) * POUNDS_PER_KILOGRAM).toFixed(2) };
  return toNumber(pounds) ? { rckgs: (toNumber(pounds) / POUNDS_PER_KILOGRAM).toFixed(2), rclbs: pounds } : {};
}

function calculateFromPiece(row: Weights, before: Weights | undefined, quantity: number): Weights {
  const changedWeights = getChangedWeights(row, before);
  const kilograms = toNumber(changedWeights.rckgs) || toNumber(before?.rckgs);
  const pounds = toNumber(changedWeights.rclbs) || toNumber(before?.rclbs);
  return {
    ...changedWeights,
    rckgstotal: (kilograms * quantity).toFixed(2),
    rclbstotal: (pounds * quantity).toFixed(0),
  };
}

export function reconcileWeights(row: Weights, before: Weights | undefined, quantity: number): Weights {
  const isTotalEntered = isParameterOn('AutoCalcTare');
  return isTotalEntered ? calculateFromTotal(row, before, quantity) : calculateFromPiece(row, before, quantity);
}
