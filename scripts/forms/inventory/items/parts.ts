import type { Remcost } from '#database/rows';
import { packed, packsOf } from '#records/items/packing/packList';
import { varcheck } from '#values/varcheck';
import type { Change } from './changeLines';

const divided = ['rccube', 'rccubetot', 'rckgs', 'rckgstotal', 'rclbs', 'rclbstotal', 'rcgrosslbs'] as const;

/** Shares add up to the amount again: whole ones of a whole amount, else hundredths. The first parts take what is over. */
function share(amount: string, place: number, count: number): string {
  const decimals = amount.includes('.') ? 2 : 0;
  const units = Math.round(varcheck.getValidParseFloatValue(amount) * 10 ** decimals);
  return ((Math.floor(units / count) + Number(place < units % count)) / 10 ** decimals).toFixed(decimals);
}

function partOf(line: Remcost, place: number, count: number): Change {
  const packs = packsOf(line).map(({ code, quantity }) => ({ code, quantity: share(quantity, place, count) }));
  const own = packs.filter(({ quantity }) => Number(quantity) > 0);
  const figures = divided
    .filter((column) => Number(line[column]))
    .map((one) => [one, String(Number(line[one]) / count)]);
  return {
    ...Object.fromEntries(figures),
    ...(Number(line.rcinstotal) > 0 && { rcinstotal: share(line.rcinstotal, place, count) }),
    ...(packs.length > 0 && (own.length > 0 || place > 0) && packed(own)),
  };
}

/** What each part of a split line has in place of the whole: together they are as large, heavy and dear as it was. */
export const partsOf = (line: Remcost, count: number): Change[] =>
  Array.from({ length: count }, (_, place) => ({
    rcdesc: `${line.rcdesc} (${place + 1} / ${count})`,
    ...(count > 1 && partOf(line, place, count)),
  }));
