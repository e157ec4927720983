import { signal } from '@preact/signals-core';
import { photoBadge } from '#core/media/photos/itemPhotos';
import { loadFileList } from '#core/media/stored/fileList';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import type { Remcost } from '#database/rows';
import { type NewItem as Change, toInteger } from '#records/items/adding/itemFigures';
import type { RawValue } from '#records/items/adding/itemRequest';
import { resultColumns } from '#records/items/checks/checkColumns';
import { noteColumns } from '#records/items/mergeIntoItem';
import { createQuantityIncrease } from '#records/items/packing/figures';
import { isVoided } from '#records/items/voided';
import { translate } from '#session/language/translation';
import { listNames } from '../items/listNames';
import type { LineChange } from '../state/line';
import { lines } from '../state/lines';
import type { LineWriter } from '../state/writer';

/** What one tap has added. */
export interface Addition {
  ids: readonly number[];
  /** The line that was split or counted up for it. */
  changedLine?: { before: Remcost; change: LineChange };
  restoreLabels?(): void;
}

/** Those of this visit, the newest last. */
const additions = signal<readonly Addition[]>([]);

export const recordAddition = (addition: Addition): void => {
  additions.value = [...additions.peek(), addition];
};

/** How many pieces the user has given a line himself: what it counts above them is a colleague's. */
const own = new Map<number, number>();

export const recordUserQuantity = (id: number, rcest: RawValue): unknown => own.set(id, toInteger(rcest) || 1);

export const clearAdditions = (): void => {
  additions.value = [];
  own.clear();
};

const forget = (addition?: Addition): void => {
  additions.value = additions.peek().filter((other) => other !== addition);
};

/** Of the catalogue on a phone. */
const ABOVE_TOOLS = -170;

/** Its ticks, notes and photos would go with it. */
const isWorkedWith = (line: Remcost, before: Remcost = line): boolean =>
  !!photoBadge(line) ||
  resultColumns.some((column) => /[YMDC]/.test(line[column])) ||
  noteColumns.some((column) => line[column] !== before[column]);

/** An office may write a figure in its own way. */
const holds = (line: Remcost, cells: Change): boolean =>
  Object.entries(cells).every(([column, value]) => {
    const now = line[column as keyof Remcost];
    return now === value || Number(now) === Number(value);
  });

/** What the line said before. One that has been counted on since has one piece less. */
function backwards(line: Remcost, { before, change }: Required<Addition>['changedLine']): Change | undefined {
  const { _countedColumns, tableID, ...cells } = change;
  if (holds(line, cells as Change))
    return Object.fromEntries(Object.keys(cells).map((column) => [column, before[column as keyof Remcost]]));
  return _countedColumns && !isVoided(line) && toInteger(line.rcest) > 1 ? createQuantityIncrease(line, -1) : undefined;
}

/** An added line without the user's own pieces; nothing where a colleague hasn't counted on it. */
function othersOn(line: Remcost): LineChange | undefined {
  const pieces = own.get(line.tableID) ?? Infinity;
  if (isVoided(line) || toInteger(line.rcest) <= pieces) return undefined;
  return { ...createQuantityIncrease(line, -pieces), tableID: line.tableID, _countedColumns: ['rcest'] };
}

/** Answers what to tell the user; nothing where it was gone already. What somebody has worked with since stays. */
async function takeBack(
  { ids, changedLine, restoreLabels }: Addition,
  writer: LineWriter,
): Promise<string | undefined> {
  const added = await writer.read(ids);
  const [line] = changedLine ? await writer.read([changedLine.before.tableID]) : [];
  if (!added.length && !line) return undefined;
  await loadFileList();
  const back = changedLine && line && backwards(line, changedLine);
  const worked =
    added.find((one) => isWorkedWith(one, changedLine?.before)) ?? (changedLine && !back && (line ?? added[0]));
  if (worked) return translate('%1 stays: it has been worked with since.', translate(worked.rcdesc));
  // First: should the app end before all parts are gone, the piece is put right as well.
  if (back && line)
    await writer.save([{ ...back, tableID: line.tableID, _countedColumns: changedLine.change._countedColumns }]);
  const others = added.map(othersOn);
  await Promise.all(added.map(({ tableID }, at) => (others[at] ? writer.save([others[at]]) : writer.del(tableID))));
  if (!others.some(Boolean)) restoreLabels?.();
  return translate('Add of %1 Undone', listNames(changedLine ? [changedLine.before] : added));
}

/** In turn: it takes back the tap before it, also when that is not stored yet. */
export const undoAdd = (): Promise<void> =>
  lines.write(async (writer) => {
    for (const addition of additions.peek().toReversed()) {
      const notice = await takeBack(addition, writer);
      forget(addition);
      if (notice) return message.popup(notice, 'long', 'bottom', ABOVE_TOOLS);
    }
  });

/** Takes back an add that has come to nothing, as if it had never been. */
export const discardAddedLine = (id: number): Promise<void> =>
  lines.write(async (writer) => {
    const addition = additions.peek().find(({ ids }) => ids.includes(id));
    forget(addition);
    if (!(addition && (await takeBack(addition, writer)))) await writer.del(id);
  });

export const undoCommand: Command = {
  text: 'Undo',
  icon: 'reply',
  enabled: () => additions.value.length > 0,
  allowsDoubleTap: true,
  run: undoAdd,
};
