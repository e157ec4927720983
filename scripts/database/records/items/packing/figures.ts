import type { Remcost } from '#database/rows';
import { measures } from '#session/formats/measures';
import { product } from '#values/units';
import { varcheck } from '#values/varcheck';
import { type NewItem as Change, toInteger } from '../adding/itemFigures';
import { quantityOf } from '../quantityOf';
import { proRata, repackEdited, updatePacking } from './repack';

const number = varcheck.getValidParseFloatValue;

export const totalOf = (each: string, quantity: string, decimals = 2): string =>
  (number(each) * number(quantity)).toFixed(decimals);

export const parseQuantity = (entered: string | number): string => String(quantityOf({ rcest: entered }));

/** The volume of one piece, in the user's unit. */
export const volumeInUserUnit = ({ rccube }: Pick<Remcost, 'rccube'>): string => measures.calcVolume(rccube, true);

export const totalWeightsOf = ({ rclbs, rckgs, rcest }: Remcost): Change => ({
  rclbstotal: product(rclbs, rcest),
  rckgstotal: product(rckgs, rcest),
});

function pieces(line: Remcost, rcest: string): Change {
  const isInsured = rcest !== line.rcest && toInteger(line.rcinstotal) > 0;
  return {
    rcest,
    rccubetot: measures.totalVolume(line.rccube, rcest),
    ...totalWeightsOf({ ...line, rcest }),
    ...(isInsured && { rcinstotal: proRata(String(toInteger(line.rcinstotal)), line.rcest, rcest, 0) }),
  };
}

export const createQuantityChange = (line: Remcost, entered: string | number): Change =>
  updatePacking(pieces(line, parseQuantity(entered)), line);

/** The volume is in the user's unit. Taken over as it was shown, it keeps the digits that the conversion cut. */
export function createVolumeChange(line: Remcost, entered: string): Change {
  const rccube =
    entered === volumeInUserUnit(line) ? line.rccube : measures.calcVolume(Number(entered) < 0 ? '0' : entered);
  return updatePacking({ rccube, rccubetot: measures.totalVolume(rccube, quantityOf(line)) }, line);
}

/** So many pieces more, or less: for another tap on the catalogue's entry, and for taking it back. */
export function createQuantityIncrease(line: Remcost, count: number): Change {
  const rcest = String(toInteger(line.rcest) + count);
  const rccubetot = line.rccube.includes('.')
    ? measures.totalVolume(line.rccube, rcest)
    : totalOf(line.rccube, rcest, 0);
  return repackEdited({ ...pieces(line, rcest), rccubetot }, line);
}

export const createIncrement = (line: Remcost): Change => createQuantityIncrease(line, 1);

/** Larger by a step in the user's unit; packing and weights stay. */
export function createVolumeIncrease(line: Remcost, step: number): Change {
  const volume = String(number(volumeInUserUnit(line)) + step);
  return {
    rccube: measures.calcVolume(totalOf(volume, '1')),
    rccubetot: measures.calcVolume(totalOf(volume, String(quantityOf(line)))),
  };
}
