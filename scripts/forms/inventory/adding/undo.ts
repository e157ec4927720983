import { signal } from '@preact/signals-core';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/layers/message';
import type { Remcost } from '#database/rows';
import { whole } from '#records/items/adding/itemFigures';
import { letterColumns } from '#records/items/checks/checkColumns';
import { oneLess } from '#records/items/packing/figures';
import { noteColumns } from '#records/items/takeOver';
import { noteUndone, STAYS } from '#records/items/undoneSplits';
import { isVoided } from '#records/items/voided';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import type { Change } from '../items/changeLines';
import { namesOf } from '../items/names';
import { deleteLinkedImages } from '../items/removing';
import { lines, type Writer } from '../state/lines';
import { giveBack, type Labels, labelsNow } from './numbering';

/** Of the catalogue on a phone. */
const ABOVE_TOOLS = -170;

/** What one tap has done. */
export interface Step {
  /** The lines that came of it, or that it changed: without them nothing is left to take back. */
  ids: readonly number[];
  /** Takes it back and answers what to tell the user; nothing, and no change, where that can't be done any more. */
  reverse(writer: Writer): Promise<string | undefined>;
}

/** The user's taps of this visit, the newest last. */
export const steps = signal<readonly Step[]>([]);

const remember = (step: Step): void => {
  steps.value = [...steps.peek(), step];
};

const forget = (step?: Step): void => {
  steps.value = steps.peek().filter((other) => other !== step);
};

const stepOf = (id?: number): Step | undefined => steps.peek().findLast(({ ids }) => ids.includes(id ?? 0));

/** Its ticks and notes would go with it. */
const isWorkedWith = (line: Remcost, before: Partial<Remcost> = line): boolean =>
  letterColumns.some((column) => /[YMDC]/.test(line[column])) ||
  noteColumns.some((column) => line[column] !== before[column]);

const staying = ({ rcdesc }: Remcost): string => translate(STAYS, translate(rcdesc));

/** New lines go again, and their labels go back to the roll; but not once a colleague has checked them off. */
export function rememberAdded(ids: readonly number[], before: Labels): void {
  const after = labelsNow();
  remember({
    ids,
    async reverse(writer) {
      const added = await writer.read(ids);
      if (!added.length) return undefined;
      const worked = added.find((line) => isWorkedWith(line));
      if (worked) return staying(worked);
      await Promise.all(added.map(({ tableID }) => writer.del(tableID)));
      giveBack(before, after);
      return translate('Add of %1 Undone', namesOf(added));
    },
  });
}

const earlier = (line: Remcost, change: Change): Change =>
  Object.fromEntries(Object.keys(change).map((column) => [column, line[column as keyof Remcost]]));

const holds = (line: Remcost, change: Change): boolean =>
  Object.entries(change).every(([column, value]) => line[column as keyof Remcost] === value);

/** A line that got one more piece has one less, be it that it was changed since. */
export function rememberRaised(before: Remcost, change: Change): void {
  const { tableID } = before;
  remember({
    ids: [tableID],
    async reverse(writer) {
      const [line] = await writer.read([tableID]);
      if (!line || isVoided(line) || whole(line.rcest) < 2) return undefined;
      const less = holds(line, change) ? earlier(before, change) : oneLess(line);
      await writer.save([{ ...less, tableID, _counted: ['rcest'] }]);
      return translate('Add of %1 Undone, %2 left', [translate(line.rcdesc), whole(line.rcest) - 1]);
    },
  });
}

/** The whole piece is back in the place of its parts, unless they were worked with, voided or deleted since. */
export function rememberSplit(before: Remcost, change: Change, [part]: readonly number[]): void {
  const { tableID } = before;
  const parts = stepOf(part);
  forget(parts);
  remember({
    ids: [tableID, ...(parts?.ids ?? [])],
    async reverse(writer) {
      const [line] = await writer.read([tableID]);
      if (!line || isVoided(line)) return undefined;
      const others = await writer.read(parts?.ids ?? []);
      const worked = others.find((part) => isWorkedWith(part, before));
      if (worked) return staying(worked);
      // First: should the app end before all parts are gone, the piece is put right as well.
      const whole = earlier(before, change);
      noteUndone([line, ...others], whole);
      await writer.save([{ ...whole, tableID }]);
      await parts?.reverse(writer);
      return translate('Split of %1 Undone', translate(before.rcdesc));
    },
  });
}

/** What was made of the line since is kept. */
export function rememberGrown(before: Remcost, change: Change): void {
  const { tableID } = before;
  remember({
    ids: [tableID],
    async reverse(writer) {
      const [line] = await writer.read([tableID]);
      if (!line || !holds(line, change)) return undefined;
      await writer.save([{ ...earlier(before, change), tableID, _counted: ['rccube'] }]);
      return translate('Volume of %1 Undone', translate(line.rcdesc));
    },
  });
}

const isPossible = ({ ids }: Step): boolean => ids.some(lines.get);

/** In turn: it takes back the tap before it, also when that is not stored yet. */
export async function undoAdd(): Promise<void> {
  const { rnumber } = current.removal;
  const ids = await lines.write(async (writer) => {
    for (const step of steps.peek().toReversed()) {
      const notice = await step.reverse(writer);
      forget(step);
      if (!notice) continue;
      message.popup(notice, 'long', 'bottom', ABOVE_TOOLS);
      return step.ids;
    }
    return [];
  });
  await deleteLinkedImages(
    rnumber,
    ids.filter((id) => !lines.get(id)),
  );
}

/** Takes back an add that has come to nothing, as if it had never been. */
export async function withdraw(writer: Writer, id: number): Promise<void> {
  const step = stepOf(id);
  forget(step);
  if (!(await step?.reverse(writer))) await writer.del(id);
}

export const undoCommand: Command = {
  text: 'Undo',
  icon: 'reply',
  enabled: () => steps.value.some(isPossible),
  repeats: true,
  run: undoAdd,
};
