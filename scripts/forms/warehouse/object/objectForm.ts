import { signal } from '@preact/signals-core';
import { filesOf, isDisplayableImage } from '#core/media/stored/fileList';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import type { PageEvent } from '#core/view/pages/page';
import { locateLines } from '../job/lineChanges';
import { readObjectLines } from '../job/lines';
import type { ShownObject } from '../records/objectMeasurements';
import { joinContainers } from '../records/objectRecords';
import { readObjects } from '../records/storedObjects';
import { locate as locateObjects } from '../search/objectChanges';

interface Target {
  id: number;
  table: 'Code' | 'Remcost';
}

let target: Target | undefined;
/** Nothing until it is read, `null` when there is no such row. */
const object = signal<ShownObject | null | undefined>(undefined);

async function read({ id, table }: Target): Promise<ShownObject | undefined> {
  if (table === 'Code') return (await joinContainers(await readObjects([id])))[0];
  const [line] = await readObjectLines([id]);
  return line && { ...line, source: 'jobObjects' };
}

async function load(): Promise<void> {
  const wanted = target;
  const row = wanted && (await read(wanted));
  if (wanted === target) object.value = row ?? null;
}

function locate(): Promise<unknown> {
  if (!target?.id) return message.alert('No Item Selected');
  return target.table === 'Code' ? locateObjects([target.id], true).then(load) : locateLines([target.id], load);
}

const commands: Command[] = [{ text: 'Locate', icon: 'extraLocation', primary: true, run: locate }];

export const objectForm = {
  commands,

  /** With its own pictures, which follow the camera. */
  get shownObject(): ShownObject | null | undefined {
    const row = object.value;
    return row && { ...row, image: filesOf({ table: target?.table, item: row.tableID }).filter(isDisplayableImage) };
  },

  async show({ params, visit }: PageEvent): Promise<void> {
    const table = params.table === 'Code' ? 'Code' : 'Remcost';
    target = { id: Number(params.id), table };
    await visit.loadAndFollowSync(load);
  },
  hide(): void {
    object.value = undefined;
    target = undefined;
  },
};
