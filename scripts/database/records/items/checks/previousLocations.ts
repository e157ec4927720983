import type { Remcost } from '#database/rows';
import { storage } from '#device/storage';
import { userKey } from '#session/current';

/*
 * A check puts a piece where the check is. Where it was before stands nowhere else: it is kept on the device, for whoever
 * takes the check back.
 */

type Piece = Partial<Pick<Remcost, 'tableID' | 'riid' | 'rcunique' | 'rclocation'>>;

const KEY = 'placesBefore';
/** The oldest go: nobody takes back last month's checks. */
const MOST = 2000;

let kept: Map<string, string> | undefined;
const places = () => {
  kept ??= new Map<string, string>(JSON.parse(storage.get(KEY) ?? '[]'));
  return kept;
};

/** Its mark goes with a piece from the start, the office's number only with one that was made there. Row ids are a user's. */
const nameOf = ({ tableID, riid, rcunique }: Piece, check: string): string =>
  [rcunique || (Number(riid) ? riid : `new ${userKey()} ${tableID}`), check].join('/');

function write(pieces: readonly Piece[], check: string, placeOf: (piece: Piece) => string | undefined): void {
  if (!pieces.length) return;
  for (const piece of pieces) {
    const [name, place] = [nameOf(piece, check), placeOf(piece)];
    places().delete(name);
    if (place !== undefined) places().set(name, place);
  }
  storage.set(KEY, JSON.stringify([...places()].slice(-MOST)));
}

/** `check` is its name, or where each visit is a check of its own, that visit. */
export const previousLocations = {
  keep: (pieces: readonly Piece[], check: string): void => write(pieces, check, ({ rclocation }) => rclocation),
  forget: (pieces: readonly Piece[], check: string): void => write(pieces, check, () => undefined),
  rename: (pieces: readonly Piece[], check: string, name: string): void =>
    write(pieces, name, (piece) => previousLocations.get(piece, check)),
  /** Nothing where it isn't known, as for a check of a colleague's. */
  get: (piece: Piece, check: string): string | undefined => places().get(nameOf(piece, check)),
};
