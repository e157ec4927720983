import { getSetting, isParameterOn } from '#session/codes';
import { POUNDS } from '#values/units';
import { varcheck } from '#values/varcheck';
import type { Given } from './itemRequest';

export interface Weights {
  rckgs?: Given;
  rclbs?: Given;
  rckgstotal?: Given;
  rclbstotal?: Given;
}

const number = varcheck.getValidParseFloatValue;

/** The user has weighed the line: its pieces follow from the total. */
function fromTotals(row: Weights, before: Weights | undefined, quantity: number): Weights {
  const byKilograms = getSetting('PreferredWeightDisplay').value === 'Kgs';
  const total = byKilograms ? row.rckgstotal : row.rclbstotal;
  if (!varcheck.isNum(total) || (!byKilograms && total === before?.rclbstotal)) return {};
  const kilograms = byKilograms ? number(total) : number(total) / POUNDS;
  const pounds = byKilograms ? number(total) * POUNDS : number(total);
  return {
    ...(byKilograms ? { rclbstotal: pounds.toFixed(2) } : { rckgstotal: kilograms.toFixed(2) }),
    rckgs: (kilograms / quantity).toFixed(2),
    rclbs: (pounds / quantity).toFixed(2),
  };
}

/** What was not weighed anew keeps both figures: converted back and forth, they would drift apart. */
function pieces({ rckgs, rclbs }: Weights, before: Weights | undefined): Weights {
  const isAsBefore = (now: Given, then: Given) => number(then) > 0 && (now === undefined || now === then);
  if (isAsBefore(rckgs, before?.rckgs) && isAsBefore(rclbs, before?.rclbs)) return {};
  if (varcheck.isValid(rckgs)) return { rckgs, rclbs: (number(rckgs) * POUNDS).toFixed(2) };
  return number(rclbs) ? { rckgs: (number(rclbs) / POUNDS).toFixed(2), rclbs } : {};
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
export const weights = (row: Weights, before: Weights | undefined, quantity: number): Weights =>
  (isParameterOn('AutoCalcTare') ? fromTotals : fromPieces)(row, before, quantity);
