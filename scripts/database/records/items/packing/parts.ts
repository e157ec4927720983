import type { Remcost } from '#database/rows';
import { varcheck } from '#values/varcheck';
import type { NewItem as Change } from '../adding/itemFigures';
import { quantityOf } from '../quantityOf';
import { findMaterial, formatPacking, isCarton, type Pack, packsOf } from './packList';

const ofEach = ['rccube', 'rckgs', 'rclbs'] as const;
const ofAll = ['rccubetot', 'rckgstotal', 'rclbstotal', 'rcgrosslbs'] as const;

/** Some of a line's pieces: those after `from`, up to `to`. */
interface Portion {
  from: number;
  to: number;
  all: number;
}

/** Shares add up to the amount again. The first parts take what is over. */
function share(amount: string, { from, to, all }: Portion, decimals: number): string {
  const units = Math.round(varcheck.getValidParseFloatValue(amount) * 10 ** decimals);
  const upTo = (piece: number) => Math.ceil((units * piece) / all);
  return ((upTo(to) - upTo(from)) / 10 ** decimals).toFixed(decimals);
}

/** Whole ones of a whole amount, else hundredths. */
const counted = (amount: string, portion: Portion): string => share(amount, portion, amount.includes('.') ? 2 : 0);

/** Nobody packs half a carton: "3.00" are whole ones. */
const countedPack = ({ code, quantity }: Pack, portion: Portion): Pack => {
  const amount = isCarton(findMaterial(code)) ? quantity.replace(/\.0+$/, '') : quantity;
  return { code, quantity: counted(amount, portion) };
};

/** As finely as the totals of a job: a volume in another unit keeps its digits. */
const measured = (line: Remcost, columns: readonly (keyof Change)[], portion: Portion): Change =>
  Object.fromEntries(
    columns
      .filter((column) => Number(line[column]))
      .map((column) => [column, String(Number(share(line[column], portion, 9)))]),
  );

/** What a part has in place of the whole. Of more pieces than the line has, each is as much smaller. */
function portionOf(line: Remcost, portion: Portion): Change {
  const { from, to, all } = portion;
  const quantity = quantityOf(line);
  const packs = packsOf(line).map((pack) => countedPack(pack, portion));
  const own = packs.filter((pack) => Number(pack.quantity) > 0);
  return {
    rcest: String(to - from),
    ...(quantity < all && measured(line, ofEach, { from: 0, to: quantity, all })),
    ...measured(line, ofAll, portion),
    ...(Number(line.rcinstotal) > 0 && { rcinstotal: counted(line.rcinstotal, portion) }),
    ...(packs.length > 0 && (own.length > 0 || from > 0) && formatPacking(own)),
  };
}

/**
 * What each part of a split line has in place of the whole: together they are as large, heavy and dear as it was. They
 * share its pieces; of fewer pieces than parts, each part is one.
 */
export function splitIntoParts(line: Remcost, count: number): Change[] {
  const all = Math.max(quantityOf(line), count);
  const upTo = (parts: number) => Math.ceil((all * parts) / count);
  return Array.from({ length: count }, (_, place) => ({
    rcdesc: `${line.rcdesc} (${place + 1} / ${count})`,
    ...(count > 1 && portionOf(line, { from: upTo(place), to: upTo(place + 1), all })),
  }));
}
