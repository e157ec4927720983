import { message } from '#core/view/layers/message';
import { markColumns } from '#records/items/checks/checkColumns';
import { troublesOf } from '#records/items/checks/troubles';
import { remcost } from '#records/items/remcost';
import { translate } from '#session/language/translation';
import type { Line } from '../state/line';
import { put, storing } from '../state/lines';
import { firstCheckOf, isChecked, stock } from '../state/marks';
import { screen, uses } from '../state/screen';

/** Over the header: further down it would hide the tiles, or the keys for the next number. */
const notify = (text: string) => message.popup(text, 3000, 'top', 8);

export const currentCheck = () => ({ num: screen.num, typeAll: screen.names.join(',') });

/** What a tick has cleared of its line, by line and check. */
const cleared = new Map<string, ReturnType<typeof troublesOf>>();

/** A finger slips: who takes a tick back finds the piece as it was, missing for instance. */
function flagsOf(line: Line, wasChecked: boolean) {
  const tick = `${line.tableID}/${screen.num}`;
  const found = wasChecked ? (cleared.get(tick) ?? []) : troublesOf(line);
  if (wasChecked) cleared.delete(tick);
  else cleared.set(tick, found);
  return Object.fromEntries(found.map(({ flag }) => [flag, wasChecked ? 'Y' : 'N']));
}

/** The tiles change at once; the write waits its turn behind them. Answers whether it was stored. */
function mark(lines: readonly Line[], wasChecked: boolean): Promise<boolean> {
  const markings = lines.map((line) => ({
    request: {
      id: line.tableID,
      checked: wasChecked ? 'Y' : 'N',
      location: screen.location,
      ...flagsOf(line, wasChecked),
    },
    check: { ...currentCheck(), by: line[markColumns(screen.num).by] },
    dataItem: { ...line },
  }));
  const { saved } = remcost.mark(markings);
  const marked = markings.map(({ dataItem }) => dataItem);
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
