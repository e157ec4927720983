import { batch } from '@preact/signals-core';
import { message } from '#core/view/layers/message';
import { DataSource } from '#core/view/lists/dataSource';
import { reloadCurrentRemoval } from '#records/diary/currentJob';
import { countChecks } from '#records/items/checks/checkCounts';
import { notSaved } from '#records/items/checks/checkMarks';
import { joinStandIns } from '#records/items/joinStandIns';
import { remcost } from '#records/items/remcost';
import { UNKNOWN_ITEM } from '#records/items/standIns';
import { isAtVisit } from '#records/items/visits';
import { storeTotals } from '#records/jobs/goodsTotals';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { turns } from '#values/turns';
import { isOfMethod } from './counts';
import type { Line } from './line';
import { emptyStock, isChecked, isTicked, stock } from './marks';
import { readStock, tileOrder } from './reading';
import { freshVisit, groupColumn, screen, uses } from './screen';

/** The tiles. */
export const checkList = new DataSource<Line>({ sort: tileOrder });

/** Two loads side by side would both add the rows that a diary entry lacks. */
const inTurn = turns();
let writes = 0;
/** Stands for the visit: what was read for an earlier one is dropped. */
let opening: symbol | undefined;

/** What a scan has added stays in sight until somebody has said what it is. */
export function isHidden(line: Line): boolean {
  if (!screen.hideChecked || line.rcdesc.startsWith(UNKNOWN_ITEM)) return false;
  return screen.isFineArt ? isChecked(line) : isTicked(line);
}

const isListed = (line: Line): boolean =>
  isOfMethod(line) &&
  (!screen.numberPick || line.rcno === screen.numberPick) &&
  (!screen.chosenDiary || isAtVisit(line, screen.chosenDiary)) &&
  !isHidden(line);

/** Changes what the user has chosen; the tiles follow. */
export function narrow(choice: Partial<typeof screen> = {}): void {
  batch(() => {
    Object.assign(screen, choice);
    if (opening) checkList.set(stock.lines.filter(isListed));
  });
}

/** A check at work has its own location, never that of another. */
export const checkAt = (num: number) => ({
  num,
  location: countChecks(stock.lines, screen.names)[num - 1]?.checkLocation ?? '',
});

/** A colleague may have added or deleted a check: the user stays with his, or reads that he is in another. */
function follow(names: readonly string[]): Partial<typeof screen> {
  const name = screen.names[screen.num - 1];
  screen.names = names;
  if (uses.visits() || (name !== undefined && names[screen.num - 1] === name)) return {};
  const num = names.indexOf(name as string) + 1 || names.length || 1;
  if (name && names.length && names[num - 1] !== name) {
    message.popup(translate('The check "%1" is no longer there.', name), 'long');
  }
  return checkAt(num);
}

/** What was read before a tick that came meanwhile would take that tick off the screen. */
async function load(): Promise<void> {
  const [own, before] = [opening, writes];
  const isWanted = () => own === opening;
  if (!own) return;
  const { names, ...read } = await readStock(isWanted);
  if (!isWanted()) return;
  if (before !== writes) return load();
  batch(() => {
    Object.assign(stock, read);
    narrow(follow(names));
  });
}

let waiting: Promise<void> | undefined;

/** Reads the lines again. All who ask while one load waits for its turn share it. */
export function get(): Promise<void> {
  waiting ??= inTurn(() => {
    waiting = undefined;
    return load();
  });
  return waiting;
}

/** When the page opens, and after lines have come, changed or gone: the job's totals follow, once the tiles stand there. */
export async function goodsChanged(): Promise<void> {
  const { tableID } = current.removal;
  await get();
  await storeTotals(tableID).then(reloadCurrentRemoval).catch(remcost.err);
}

export function close(): void {
  opening = undefined;
  batch(() => {
    Object.assign(screen, freshVisit());
    Object.assign(stock, emptyStock());
    checkList.clear();
  });
}

export async function open(mode: Pick<typeof screen, 'isDiary' | 'isFineArt'>): Promise<void> {
  close();
  const own = Symbol();
  opening = own;
  Object.assign(screen, mode);
  checkList.arrange({ group: { by: groupColumn() } });
  await joinStandIns([current.removal.rnumber]).catch(remcost.err);
  if (opening === own) await goodsChanged();
}

/** Puts lines in the place of their older selves; those that the screen does not hold stay out. */
export function put(lines: readonly Line[]): void {
  const changed = new Map(lines.map((line) => [line.tableID, line]));
  const held: Line[] = [];
  batch(() => {
    stock.lines = stock.lines.map((old) => {
      const line = changed.get(old.tableID);
      if (line) held.push(line);
      return line ?? old;
    });
    for (const line of held) {
      if (isListed(line)) checkList.put(line);
      else checkList.remove(line);
    }
  });
}

/**
 * Follows a write whose result is on screen already. When it fails, `undo` takes it back, the user is told, and the
 * screen shows what is really stored. Answers whether it was stored.
 */
export async function storing(write: Promise<unknown>, undo: () => void): Promise<boolean> {
  writes++;
  try {
    await write;
    return true;
  } catch (error) {
    undo();
    notSaved(error);
    await get().catch(remcost.err);
    return false;
  }
}
