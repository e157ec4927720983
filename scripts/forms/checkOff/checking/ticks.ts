import { message } from '#core/view/layers/message';
import { markColumns } from '#records/items/checks/checkColumns';
import { troublesOf } from '#records/items/checks/troubles';
import { remcost } from '#records/items/remcost';
import { events } from '#session/events';
import { translate } from '#session/language/translation';
import type { Line } from '../state/line';
import { put, storing } from '../state/lines';
import { firstCheckOf, isChecked, stock } from '../state/marks';
import { screen, uses } from '../state/screen';

/** Over the header: further down it would hide the tiles, or the keys for the next number. */
const notify = (text: string) => message.popup(text, 3000, 'top', 8);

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

/** The tiles change at once; the write waits its turn behind them. Answers whether it was stored. */
function mark(lines: readonly Line[], wasChecked: boolean): Promise<boolean> {
  const { by, off } = markColumns(screen.num);
  const markings = lines.map((line) => {
    // A finger slips: who takes a tick back finds the piece as it was, missing for instance.
    const before = wasChecked ? cleared.get(tickOf(line)) : undefined;
    const flags = wasChecked ? flagsOf(before?.troubles ?? [], 'Y') : flagsOf(troublesOf(line), 'N');
    return {
      request: { id: line.tableID, checked: wasChecked ? 'Y' : 'N', location: screen.location, ...flags },
      check: { ...currentCheck(), by: line[by], before: before?.letter },
      dataItem: { ...line },
    };
  });
  const { saved } = remcost.mark(markings);
  const marked = markings.map(({ dataItem }) => dataItem);
  for (const [place, line] of lines.entries()) {
    const troubles = troublesOf(line);
    if (!wasChecked && troubles.length) cleared.set(tickOf(marked[place]!), { troubles, letter: line[off] || 'N' });
  }
  put(marked);
  return storing(saved, () => {
    put(lines.filter((_, place) => stock.lines.includes(marked[place] as Line)));
    notify(translate('Not Saved'));
  });
}

function warnOfOtherCheck(line: Line): void {
  if (!uses.severalChecks() || isChecked(line) !== true) return;
  const first = firstCheckOf(line);
  const params = `${first}: ${translate(screen.names[first - 1] ?? '')}`;
  void message.alert('Item already checked against %1', { title: 'Item Checked', params });
}

function noticeOf(line: Line, wasChecked: boolean, cleared?: string): string {
  const facts = [
    ['Number', screen.isFineArt ? line.rcbarcode : line.rcno],
    ['Item', translate(line.rcdesc)],
    ['Condition', line.rccondition],
    ['Note', cleared && translate(cleared)],
    ['Status', translate(wasChecked ? 'Unchecked' : 'Checked Off')],
  ];
  return facts.flatMap(([label = '', value]) => (value ? `${translate(label)}: ${value}` : [])).join('\n');
}

/** Checks a line off, or takes that back. Answers whether it is now stored as checked. */
export async function toggle(line: Line): Promise<boolean> {
  const wasChecked = !!isChecked(line);
  warnOfOtherCheck(line);
  const [flag] = wasChecked ? [] : troublesOf(line);
  const title = flag && `${flag.name} Status Cleared`;
  if (flag) void message.alert(`Item flagged as ${flag.name} , this status will be cleared`, { title });
  notify(noticeOf(line, wasChecked, title));
  return (await mark([line], wasChecked)) && !wasChecked;
}

/** All of a container go the way of its first line. */
export const areChecked = ([first]: readonly Line[]): boolean => !!first && !!isChecked(first);

export async function toggleAll(lines: readonly Line[], wasChecked = areChecked(lines)): Promise<void> {
  const [first] = lines;
  if (!first) return;
  warnOfOtherCheck(first);
  screen.isEditorMuted = true;
  // What was found before keeps the time at which it was.
  const turned = wasChecked ? lines : lines.filter((line) => !isChecked(line));
  if (await mark(turned, wasChecked))
    notify(translate(wasChecked ? '%1 items unchecked' : '%1 items checked off', lines.length));
}
