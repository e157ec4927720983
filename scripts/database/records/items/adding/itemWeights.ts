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

const number = varcheck.getValidParseFloatValue;

/** The user has weighed the line: its pieces follow from the total. */
function fromTotals(row: Weights, before: Weights | undefined, quantity: number): Weights {
  const byKilograms = getSetting('PreferredWeightDisplay').value === 'Kgs';
  const total = byKilograms ? row.rckgstotal : row.rclbstotal;
  if (!varcheck.isNum(total) || (!byKilograms && total === before?.rclbstotal)) return {};
  const kilograms = byKilograms ? number(total) : number(total) / POUNDS_PER_KILOGRAM;
  const pounds = byKilograms ? number(total) * POUNDS_PER_KILOGRAM : number(total);
  return {
    ...(byKilograms ? { rclbstotal: pounds.toFixed(2) } : { rckgstotal: kilograms.toFixed(2) }),
    rckgs: (kilograms / quantity).toFixed(2),
    rclbs: (pounds / quantity).toFixed(2),
  };
}

/** What was not weighed anew keeps both figures: converted back and forth, they would drift apart. */
function pieces({ rckgs, rclbs }: Weights, before: Weights | undefined): Weights {
  const isAsBefore = (now: RawValue, then: RawValue) => number(then) > 0 && (now === undefined || now === then);
  if (isAsBefore(rckgs, before?.rckgs) && isAsBefore(rclbs, before?.rclbs)) return {};
  if (varcheck.isValid(rckgs)) return { rckgs, rclbs: (number(rckgs) * POUNDS_PER_KILOGRAM).toFixed(2) };
  return number(rclbs) ? { rckgs: (number(rclbs) / POUNDS_PER_KILOGRAM).toFixed(2), rclbs } : {};
}

function fromPieces(row: Weights, before: Weights | undefined, quantity: number): Weights {
  const piece = pieces(row, before);
  const kilograms = number(piece.rckgs) || number(before?.rckgs);
  const pounds = number(piece.rclbs) || number(before?.rclbs);
  return {
    ...piece,
    rckgstotal: (kilograms * quantity).toFixed(2),
    rclbstotal: (pounds * quantity).toFixed(0),
  };
}

/** Makes the weights of a line and of one piece agree, in kilograms and pounds. */
export const reconcileWeights = (row: Weights, before: Weights | undefined, quantity: number): Weights =>
  (isParameterOn('AutoCalcTare') ? fromTotals : fromPieces)(row, before, quantity);
