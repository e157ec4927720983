import type { Remcost } from '#database/rows';
import { packed, packsOf } from '#records/items/packing/packList';
import { pieceCount } from '#records/items/pieceCount';
import { varcheck } from '#values/varcheck';
import type { Change } from './changeLines';

const ofEach = ['rccube', 'rckgs', 'rclbs'] as const;
const ofAll = ['rccubetot', 'rckgstotal', 'rclbstotal', 'rcgrosslbs'] as const;

/** Which pieces fall to a part: those after `from`, up to `to`. */
interface Portion {
  from: number;
  to: number;
  all: number;
}

/** Shares add up to the amount again: whole ones of a whole amount, else hundredths. The first parts take what is over. */
function share(amount: string, { from, to, all }: Portion): string {
  const decimals = amount.includes('.') ? 2 : 0;
  const units = Math.round(varcheck.getValidParseFloatValue(amount) * 10 ** decimals);
  const upTo = (piece: number) => Math.ceil((units * piece) / all);
  return ((upTo(to) - upTo(from)) / 10 ** decimals).toFixed(decimals);
}

const scaled = (line: Remcost, columns: readonly (keyof Change)[], portion: number, all: number): Change =>
  Object.fromEntries(
    columns.filter((column) => Number(line[column])).map((one) => [one, String((Number(line[one]) * portion) / all)]),
  );

/** The parts share the pieces. Of fewer pieces than parts, each part is one, and as much smaller. */
function partOf(line: Remcost, place: number, count: number): Change {
  const quantity = pieceCount(line);
  const all = Math.max(quantity, count);
  const [from, to] = [place, place + 1].map((parts) => Math.ceil((all * parts) / count)) as [number, number];
  const portion = { from, to, all };
  const packs = packsOf(line).map((pack) => ({ code: pack.code, quantity: share(pack.quantity, portion) }));
  const own = packs.filter((pack) => Number(pack.quantity) > 0);
  return {
    rcest: String(to - from),
    ...(quantity < all && scaled(line, ofEach, quantity, all)),
    ...scaled(line, ofAll, to - from, all),
    ...(Number(line.rcinstotal) > 0 && { rcinstotal: share(line.rcinstotal, portion) }),
    ...(packs.length > 0 && (own.length > 0 || place > 0) && packed(own)),
  };
}

/** What each part of a split line has in place of the whole: together they are as large, heavy and dear as it was. */
export const partsOf = (line: Remcost, count: number): Change[] =>
  Array.from({ length: count }, (_, place) => ({
    rcdesc: `${line.rcdesc} (${place + 1} / ${count})`,
    ...(count > 1 && partOf(line, place, count)),
  }));
