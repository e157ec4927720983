import { getSetting, isParameterOn } from '#session/codes';
import { POUNDS_PER_KILOGRAM } from '#values/units';
import { varcheck } from '#values/varcheck';
import type { RawValue } from './itemRequest';

/** The weights of an item, of one piece and in total, in kilograms and pounds. */
export interface Weights {
  rckgs?: RawValue;
  rclbs?: RawValue;
  rckgstotal?: RawValue;
  rclbstotal?: RawValue;
}

const toNumber = varcheck.getValidParseFloatValue;

/** Calculates the weights of one piece from the total, which the user has weighed and entered in their own unit. */
function calculateFromTotal(row: Weights, before: Weights | undefined, quantity: number): Weights {
  const usesKilograms = getSetting('PreferredWeightDisplay').value === 'Kgs';
  const total = usesKilograms ? row.rckgstotal : row.rclbstotal;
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
 * Returns the entered weight of one piece in both units. If the user hasn't changed it, returns nothing, because the
 * stored weights would change a little each time they are converted.
 */
function getChangedWeights({ rckgs, rclbs }: Weights, before: Weights | undefined): Weights {
  const isUnchanged = (now: RawValue, valueBefore: RawValue) =>
    toNumber(valueBefore) > 0 && (now === undefined || now === valueBefore);
  if (isUnchanged(rckgs, before?.rckgs) && isUnchanged(rclbs, before?.rclbs)) return {};
  if (varcheck.isValid(rckgs)) return { rckgs, rclbs: (toNumber(rckgs) * POUNDS_PER_KILOGRAM).toFixed(2) };
  return toNumber(rclbs) ? { rckgs: (toNumber(rclbs) / POUNDS_PER_KILOGRAM).toFixed(2), rclbs } : {};
}

/** Calculates the total weights from those of one piece. */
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

/**
 * Returns the weights that follow from what the user has entered in an item's form. Some offices weigh the whole line,
 * others a single piece. `before` is the item when the form was opened.
 */
export const reconcileWeights = (row: Weights, before: Weights | undefined, quantity: number): Weights =>
  (isParameterOn('AutoCalcTare') ? calculateFromTotal : calculateFromPiece)(row, before, quantity);
