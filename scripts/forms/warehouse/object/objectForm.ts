/*
 * Shows one object, either a row of the warehouse or an item of a job, and lets the user move it.
 * `show` turns the page's parameters into `objectKey`, `load` reads the row for this key into a
 * signal, and `shownObject` adds the images to it. The move functions get `load` too, to refresh
 * the row.
 */
import { signal } from '@preact/signals-core';
import { filesOf, isDisplayableImage } from '#core/media/stored/fileList';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import type { PageEvent } from '#core/view/pages/page';
import { moveObjectsOfJob } from '../job/lineChanges';
import { readJobObjectsById } from '../job/lines';
import type { ShownObject } from '../records/objectMeasurements';
import { joinContainers } from '../records/objectRecords';
import { readObjects } from '../records/storedObjects';
import { locate as locateObjects } from '../search/objectChanges';

/** "Code" is for an object of the warehouse, "Remcost" for an item of a job. */
interface ObjectKey {
  id: number;
  table: 'Code' | 'Remcost';
}

let objectKey: ObjectKey | undefined;
/** Is undefined until the object is read, and `null` if it doesn't exist. */
const object = signal<ShownObject | null | undefined>(undefined);

async function readObject({ id, table }: ObjectKey): Promise<ShownObject | undefined> {
  if (table === 'Code') return (await joinContainers(await readObjects([id])))[0];
  const [line] = await readJobObjectsById([id]);
  // The `source` makes the size and weight come from the job's item first, instead of its
  // warehouse object.
  return line && { ...line, source: 'jobObjects' };
}

async function load(): Promise<void> {
  // Keys are compared by identity. Each `show` makes a new one, so a slow read from an earlier
  // visit is dropped even if the id is the same.
  const requestedKey = objectKey;
  const row = requestedKey && (await readObject(requestedKey));
  // The user may have left the page in the meantime.
  if (requestedKey === objectKey) object.value = row ?? null;
}

function locate(): Promise<unknown> {
  // A missing or non-numeric id has become NaN in `show`, which ends here as well.
  if (!objectKey?.id) return message.alert('No Item Selected');
  const { id, table } = objectKey;
  return table === 'Code' ? locateObjects([id], true).then(load) : moveObjectsOfJob([id], load);
}

const commands: Command[] = [{ text: 'Locate', icon: 'extraLocation', primary: true, run: locate }];

export const objectForm = {
  commands,

  get shownObject(): ShownObject | null | undefined {
    const row = object.value;
    // Keeps `undefined` (not read yet) and `null` (not found) apart for the caller.
    if (!row) return row;
    const photos = filesOf({ table: objectKey?.table, item: row.tableID }).filter(isDisplayableImage);
    return { ...row, image: photos };
  },

  async show({ params, visit }: PageEvent): Promise<void> {
    // Any other value, or none, means an item of a job.
    const table = params.table === 'Code' ? 'Code' : 'Remcost';
    objectKey = { id: Number(params.id), table };
    await visit.loadNowAndAfterSync(load);
  },
  hide(): void {
    object.value = undefined;
    objectKey = undefined;
  },
};
