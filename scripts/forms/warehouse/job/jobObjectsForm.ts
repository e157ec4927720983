import type { Command } from '#core/view/controls/commands';
import { choose } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import { DataSource } from '#core/view/lists/dataSource';
import { ReactiveSet } from '#core/view/lists/reactiveSet';
import type { PageEvent } from '#core/view/pages/page';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { joinObjectCodes, type ObjectLine } from '../records/objectRecords';

const lines = new DataSource<ObjectLine>({
  search: ['rcbarcode', 'rcdesc', 'rcitemmake', 'rcpackshortcut', 'rclocation'],
});

/** For the eye only: nothing on this screen acts on them, and they must not reach the screen that moves objects. */
const tickedLineIds = new ReactiveSet<number>();

const load = () => lines.load(remcost.get({ rp: current.removal.rnumber, type: 'Object' }).then(joinObjectCodes));

async function sort(): Promise<void> {
  const by = await choose(['Number', 'Description']);
  if (by) lines.setOptions({ group: { by: by === 'Number' ? 'rcbarcode' : 'rcdesc' } });
}

const notYet = () => message.alert('Under Construction');

const commands: Command[] = [
  { text: 'Add', icon: 'plus', run: notYet },
  { text: 'Edit', icon: 'edit', run: notYet },
  { text: 'Sort', icon: 'sort', run: sort },
];

/** The job's objects, to be read only. */
export const jobObjectsForm = {
  lines,
  tickedLineIds,
  commands,

  show: ({ visit }: PageEvent): Promise<void> => visit.loadAndFollowSync(load),
  hide(): void {
    lines.clear();
    tickedLineIds.clear();
  },
};
