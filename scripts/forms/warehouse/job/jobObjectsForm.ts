/*
 * Shows the objects of the current job as a plain list for reading. Opening the page loads the
 * rows, joined with their warehouse data, and the "Sort" command groups them. Leaving the page
 * empties both the rows and the ticks, which this list doesn't share with `objectsForm`.
 */
import type { Command } from '#core/view/controls/commands';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import { DataSource } from '#core/view/lists/dataSource';
import { ReactiveSet } from '#core/view/lists/reactiveSet';
import type { PageEvent } from '#core/view/pages/page';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { joinWarehouseObjects, type ObjectLine } from '../records/objectRecords';

const lines = new DataSource<ObjectLine>({
  search: ['rcbarcode', 'rcdesc', 'rcitemmake', 'rcpackshortcut', 'rclocation'],
});

/** These ticks only help the user to read the list. Those of `objectsForm` select what is moved and packed. */
const tickedLineIds = new ReactiveSet<number>();

/**
 * Reads the job number at each call, so a later load follows the current job.
 */
const load = () => lines.load(remcost.get({ rp: current.removal.rnumber, type: 'Object' }).then(joinWarehouseObjects));

/**
 * Closing the sheet without a choice keeps the present grouping.
 */
async function chooseGrouping(): Promise<void> {
  const column = await showActionSheet(['Number', 'Description']);
  if (column) lines.setOptions({ group: { by: column === 'Number' ? 'rcbarcode' : 'rcdesc' } });
}

const showNotFinished = () => message.alert('Under Construction');

const commands: Command[] = [
  { text: 'Add', icon: 'plus', run: showNotFinished },
  { text: 'Edit', icon: 'edit', run: showNotFinished },
  { text: 'Sort', icon: 'sort', run: chooseGrouping },
];

/** The objects can't be edited here, unlike in `objectsForm`. */
export const jobObjectsForm = {
  lines,
  tickedLineIds,
  commands,

  show: ({ visit }: PageEvent): Promise<void> => visit.loadNowAndAfterSync(load),
  // The ticks are row IDs, so they go together with the rows they belong to.
  hide(): void {
    lines.clear();
    tickedLineIds.clear();
  },
};
