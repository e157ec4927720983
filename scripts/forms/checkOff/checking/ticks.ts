import { markColumns } from '#records/items/checks/checkColumns';
import { troublesOf } from '#records/items/checks/troubles';
import { remcost } from '#records/items/remcost';
import { events } from '#session/events';
import type { Line } from '../state/line';
import { put, storing } from '../state/lines';
import { stock } from '../state/marks';
import { screen } from '../state/screen';

/* Checking off in the job's list of checks. */

export const currentCheck = () => ({ num: screen.num, typeAll: screen.names.join(',') });

interface Cleared {
  troubles: ReturnType<typeof troublesOf>;
  /** What the check had said of the piece. */
  letter: string;
}

/** What each tick has cleared of its line, until the user signs out: the row ids are his. */
const cleared = new Map<string, Cleared>();
events.on('sessionReset', () => cleared.clear());

function tickOf(line: Line): string {
  const { by, dateISO } = markColumns(screen.num);
  return [line.tableID, screen.names[screen.num - 1], line[by], line[dateISO]].join('/');
}

const flagsOf = (found: Cleared['troubles'], value: 'Y' | 'N') =>
  Object.fromEntries(found.map(({ flag }) => [flag, value]));

/** Checks lines off, or takes that back. The tiles change at once; the write waits its turn behind them. Answers whether it was stored. */
export function tick(lines: readonly Line[], checks: boolean): Promise<boolean> {
  const { by, off } = markColumns(screen.num);
  const markings = lines.map((line) => {
    // A finger slips: who takes a tick back finds the piece as it was, missing for instance.
    const before = checks ? undefined : cleared.get(tickOf(line));
    const flags = checks ? flagsOf(troublesOf(line), 'N') : flagsOf(before?.troubles ?? [], 'Y');
    return {
      request: { id: line.tableID, checked: checks ? 'N' : 'Y', location: screen.location, ...flags },
      check: { ...currentCheck(), by: line[by], before: before?.letter },
      dataItem: { ...line },
    };
  });
  const { saved } = remcost.mark(markings);
  const marked = markings.map(({ dataItem }) => dataItem);
  for (const [place, line] of lines.entries()) {
    const troubles = troublesOf(line);
    if (checks && troubles.length) cleared.set(tickOf(marked[place]!), { troubles, letter: line[off] || 'N' });
  }
  put(marked);
  return storing(saved, () => put(lines.filter((_, place) => stock.lines.includes(marked[place] as Line))));
}
