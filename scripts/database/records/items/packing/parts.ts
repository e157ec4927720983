import type { Remcost } from '#database/rows';
import { varcheck } from '#values/varcheck';
import type { LineValues as ItemChange } from '../adding/itemValues';
import { quantityOf } from '../quantityOf';
import { findMaterial, formatPacking, isCarton, type Pack, packsOf } from './packList';

/*
 * The user can split an item into parts that are carried separately, such as "Table (1 / 3)". This file divides its
 * quantity, volume, weight, insured value and packing among the parts.
 */

const valuesOfOne = ['rccube', 'rckgs', 'rclbs'] as const;
const totals = ['rccubetot', 'rckgstotal', 'rclbstotal', 'rcgrosslbs'] as const;

/** The pieces that go into one part: those after `from`, up to and including `to`, out of `all`. */
interface Portion {
  from: number;
  to: number;
  all: number;
}

/**
 * Returns the share of an amount for one part. All shares add up to the amount, and the first parts get what can't be
 * divided: 10 in three parts is 4, 3 and 3.
 */
function getShare(amount: string, { from, to, all }: Portion, decimals: number): string {
  const units = Math.round(varcheck.getValidParseFloatValue(amount) * 10 ** decimals);
  const shareUpTo = (piece: number) => Math.ceil((units * piece) / all);
  return ((shareUpTo(to) - shareUpTo(from)) / 10 ** decimals).toFixed(decimals);
}

/** Divides a whole number into whole numbers, and other amounts into hundredths. */
const getCountShare = (amount: string, portion: Portion): string =>
  getShare(amount, portion, amount.includes('.') ? 2 : 0);

/** Cartons are only divided as a whole, even if their number is stored as "3.00". */
const getPackShare = ({ code, quantity }: Pack, portion: Portion): Pack => {
  const amount = isCarton(findMaterial(code)) ? quantity.replace(/\.0+$/, '') : quantity;
  return { code, quantity: getCountShare(amount, portion) };
};

/** Divides volumes and weights. Nine decimals are as exact as the totals of a job, also after a conversion of units. */
const getMeasureShares = (line: Remcost, columns: readonly (keyof ItemChange)[], portion: Portion): ItemChange =>
  Object.fromEntries(
    columns
      .filter((column) => Number(line[column]))
      .map((column) => [column, String(Number(getShare(line[column], portion, 9)))]),
  );

/** Returns the values in which a part differs from the whole item. */
function createPartValues(line: Remcost, portion: Portion): ItemChange {
  const { from, to, all } = portion;
  const quantity = quantityOf(line);
  const packs = packsOf(line);
  const packsOfPart = packs.map((pack) => getPackShare(pack, portion)).filter((pack) => Number(pack.quantity) > 0);
  // If the quantities of the item's materials are empty, the first part keeps the materials as they are.
  const hasOwnPacking = packs.length > 0 && (packsOfPart.length > 0 || from > 0);
  return {
    rcest: String(to - from),
    // With more parts than pieces, a piece becomes smaller: each half of a table has half its volume.
    ...(quantity < all && getMeasureShares(line, valuesOfOne, { from: 0, to: quantity, all })),
    ...getMeasureShares(line, totals, portion),
    ...(Number(line.rcinstotal) > 0 && { rcinstotal: getCountShare(line.rcinstotal, portion) }),
    ...(hasOwnPacking && formatPacking(packsOfPart)),
  };
}

/**
 * Returns the changes that turn an item into each of its parts. The parts share the item's pieces: 5 chairs in two
 * parts are 3 and 2. If there are more parts than pieces, each part is one piece.
 */
export function splitItemIntoParts(line: Remcost, count: number): ItemChange[] {
  const all = Math.max(quantityOf(line), count);
  const piecesUpTo = (partNumber: number) => Math.ceil((all * partNumber) / count);
  return Array.from({ length: count }, (_, index) => ({
    rcdesc: `${line.rcdesc} (${index + 1} / ${count})`,
    ...(count > 1 && createPartValues(line, { from: piecesUpTo(index), to: piecesUpTo(index + 1), all })),
  }));
}
