import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/layers/message';
import type { Remcost } from '#database/rows';
import { whole } from '#records/items/adding/itemFigures';
import { letterColumns } from '#records/items/checks/checkColumns';
import { morePieces } from '#records/items/packing/figures';
import { presentLine } from '#records/items/presentLine';
import { noteColumns } from '#records/items/takeOver';
import { isVoided } from '#records/items/voided';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import type { Change } from '../items/changeLines';
import { namesOf } from '../items/names';
import { deleteLinkedImages } from '../items/removing';
import { modeOf } from '../state/line';
import { lines } from '../state/lines';
import { screen } from '../state/screen';
import { type Deed, deeds, type Writer } from '../state/writer';

const STAYS = '%1 stays: it has been worked with since.';

/** An office may write a figure in its own way. */
const holds = (line: Remcost, cells: Change): boolean =>
  Object.entries(cells).every(([column, value]) => {
    const now = line[column as keyof Remcost];
    return now === value || Number(now) === Number(value);
  });

/** Of the catalogue on a phone. */
const ABOVE_TOOLS = -170;

const forget = (deed?: Deed): void => {
  deeds.value = deeds.peek().filter((other) => other !== deed);
};

/** Its ticks and notes would go with it. */
const isWorkedWith = (line: Remcost, before: Remcost = line): boolean =>
  letterColumns.some((column) => /[YMDC]/.test(line[column])) ||
  noteColumns.some((column) => line[column] !== before[column]);

/** What the line said before; of a count that has moved on since, only what this work has added. */
function backwards(line: Remcost, { before, change }: Deed['changed'][number]): Change | undefined {
  const { _counted, tableID, ...cells } = change;
  const earlier = Object.keys(cells).map((column) => [column, before[column as keyof Remcost]]);
  if (holds(line, cells as Change)) return Object.fromEntries(earlier);
  const more = _counted?.includes('rcest') ? whole(before.rcest) - whole(cells.rcest) : 0;
  return more && !isVoided(line) && whole(line.rcest) + more > 0 ? morePieces(line, more) : undefined;
}

/** What a change may have been about, as its form calls it: what has taken more with it comes first. */
const subjects: Change = {
  rcvoiddesc: 'Void',
  rcest: 'Quantity',
  rccube: 'Volume',
  rcroom: 'Room',
  rcto: 'Method',
  rcpacktype: 'Packing',
  rcspecial: 'Special',
  rcdesc: 'Description',
};

function subjectOf(changed: Deed['changed']): string {
  const isChanged = (column: string) =>
    changed.some(({ before, change }) => column in change && change[column as 'rcno'] !== before[column as 'rcno']);
  return translate(Object.entries(subjects).find(([column]) => isChanged(column))?.[1] ?? '');
}

function noticeOf({ added, changed, removed }: Deed, about: readonly Remcost[], [first]: readonly Change[]): string {
  // What was packed was estimated before, and is there once for the user.
  const seen = about.filter((line) => modeOf(line) === screen.mode);
  const names = namesOf(seen.length ? seen : about);
  if (removed.length) return translate('Delete of %1 Undone', names);
  if (added.length) return translate(changed.length ? 'Split of %1 Undone' : 'Add of %1 Undone', names);
  return changed[0]?.change._counted?.includes('rcest')
    ? translate('Add of %1 Undone, %2 left', [names, whole(first?.rcest)])
    : [translate('Change of %1 Undone', names), subjectOf(changed)].filter(Boolean).join(': ');
}

/**
 * Takes back what was done, and answers what to tell the user: nothing where all of it is gone. What a colleague has worked
 * with since stays, and so does a piece that could not be put together again.
 */
async function reverse(deed: Deed, writer: Writer): Promise<string | undefined> {
  const { added, changed, removed, whenUndone } = deed;
  const [parts, now] = [await writer.read(added), await writer.read(changed.map(({ before }) => before.tableID))];
  const back = changed.flatMap((one) => {
    const line = now.find(({ tableID }) => tableID === presentLine(one.before.tableID));
    const change = line && backwards(line, one);
    return change ? { ...change, tableID: line.tableID, _counted: one.change._counted } : [];
  });
  const isPossible = added.length ? back.length === changed.length : back.length > 0 || !now.length;
  const worked = parts.find((line) => isWorkedWith(line, changed[0]?.before));
  const stays = worked ?? (isPossible ? undefined : [...now, ...parts][0]);
  if (stays) return translate(STAYS, translate(stays.rcdesc));
  if (!parts.length && !back.length && !removed.length) return undefined;
  // First: should the app end before all parts are gone, the piece is put right as well.
  await writer.save(back);
  await Promise.all(parts.map(({ tableID }) => writer.del(tableID)));
  for (const line of removed) await writer.restore(line);
  for (const run of whenUndone) run();
  const about = changed.length ? changed.map(({ before }) => before) : [...parts, ...removed];
  return noticeOf(deed, about, back);
}

/** In turn: it takes back the tap before it, also when that is not stored yet. */
export async function undoAdd(): Promise<void> {
  const { rnumber } = current.removal;
  const ids = await lines.write(async (writer) => {
    for (const deed of deeds.peek().toReversed()) {
      const notice = await reverse(deed, writer);
      forget(deed);
      if (!notice) continue;
      message.popup(notice, 'long', 'bottom', ABOVE_TOOLS);
      return deed.added.map((id) => Number(presentLine(id)));
    }
    return [];
  }, true);
  await deleteLinkedImages(
    rnumber,
    ids.filter((id) => !lines.get(id)),
  );
}

/** Takes back an add that has come to nothing, as if it had never been. */
export const withdraw = (id: number): Promise<void> =>
  lines.write(async (writer) => {
    const deed = deeds.peek().findLast(({ added }) => added.includes(id));
    forget(deed);
    if (!(deed && (await reverse(deed, writer)))) await writer.del(id);
  }, true);

export const undoCommand: Command = {
  text: 'Undo',
  icon: 'reply',
  enabled: () => deeds.value.length > 0,
  repeats: true,
  run: undoAdd,
};
