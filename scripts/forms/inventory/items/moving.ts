import { isUniqueInJob } from '#records/items/adding/itemNumbers';
import { translate } from '#session/language/translation';
import { isGoods, type Line, modeOf, numberOf } from '../state/line';
import { lines } from '../state/lines';
import { uses } from '../state/screen';

/** The numbers that two lines would bear once these are at the destination. A lot has its own numbers wherever it goes. */
function doubledAt(rcto: string, ids: readonly number[]): string[] {
  const moved = new Set(ids);
  const isNumbered = (line: Line) => isGoods(line) && modeOf(line) === 'A' && numberOf(line) > 0;
  const there = lines.all().filter((line) => isNumbered(line) && (line.rcto === rcto || moved.has(line.tableID)));
  const counts = new Map<string, number>();
  for (const { rcno } of there) counts.set(rcno, (counts.get(rcno) ?? 0) + 1);
  const arriving = there.filter((line) => line.rcto !== rcto && !(line.rclot && line.rctag));
  return [...new Set(arriving.map(({ rcno }) => rcno))].filter((rcno) => counts.get(rcno) !== 1);
}

/** Why the lines can't go there, by the rule of the item editor; nothing when they can. Their labels are stuck on: none is renumbered. */
export function whyNotMove(ids: readonly number[], rcto: string): string {
  const doubles = isUniqueInJob() || uses.barcodeColumn() ? [] : doubledAt(rcto, ids);
  return doubles.length ? translate('%1 %2 is already being used.', [translate('Number'), doubles.join(', ')]) : '';
}
