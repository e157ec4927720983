import type { Remcost } from '#database/rows';
import { measures } from '#session/formats/measures';
import { product } from '#values/units';
import { varcheck } from '#values/varcheck';
import { type NewItem as Change, whole } from '../adding/itemFigures';
import { pieceCount } from '../pieceCount';
import { proRata, repackEdited, updatePacking } from './repack';

const number = varcheck.getValidParseFloatValue;

export const totalOf = (each: string, quantity: string, decimals = 2): string =>
  (number(each) * number(quantity)).toFixed(decimals);

export const quantityOf = (entered: string | number): string => String(pieceCount({ rcest: entered }));

/** The volume of one piece, in the user's unit. */
export const shownVolume = ({ rccube }: Pick<Remcost, 'rccube'>): string => measures.calcVolume(rccube, true);

export const weightsOf = ({ rclbs, rckgs, rcest }: Remcost): Change => ({
  rclbstotal: product(rclbs, rcest),
  rckgstotal: product(rckgs, rcest),
});

function pieces(line: Remcost, rcest: string): Change {
  const isInsured = rcest !== line.rcest && whole(line.rcinstotal) > 0;
  return {
    rcest,
    rccubetot: measures.volumeOf(line.rccube, rcest),
    ...weightsOf({ ...line, rcest }),
    ...(isInsured && { rcinstotal: proRata(String(whole(line.rcinstotal)), line.rcest, rcest, 0) }),
  };
}

export const withQuantity = (line: Remcost, entered: string | number): Change =>
  updatePacking(pieces(line, quantityOf(entered)), line);

/** The volume is in the user's unit. Taken over as it was shown, it keeps the digits that the conversion cut. */
export function withVolume(line: Remcost, entered: string): Change {
  const rccube = entered === shownVolume(line) ? line.rccube : measures.calcVolume(Number(entered) < 0 ? '0' : entered);
  return updatePacking({ rccube, rccubetot: measures.volumeOf(rccube, pieceCount(line)) }, line);
}

/** So many pieces more, or less: for another tap on the catalogue's entry, and for taking it back. */
export function morePieces(line: Remcost, count: number): Change {
  const rcest = String(whole(line.rcest) + count);
  const rccubetot = line.rccube.includes('.') ? measures.volumeOf(line.rccube, rcest) : totalOf(line.rccube, rcest, 0);
  return repackEdited({ ...pieces(line, rcest), rccubetot }, line);
}

export const oneMore = (line: Remcost): Change => morePieces(line, 1);

/** Larger by a step in the user's unit; packing and weights stay. */
export function grown(line: Remcost, step: number): Change {
  const volume = String(number(shownVolume(line)) + step);
  return {
    rccube: measures.calcVolume(totalOf(volume, '1')),
    rccubetot: measures.calcVolume(totalOf(volume, String(pieceCount(line)))),
  };
}
