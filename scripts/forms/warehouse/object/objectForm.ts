import { signal } from '@preact/signals-core';
import { location, NO_LOCATION } from '#core/location/location';
import { filesOf, isPicture } from '#core/media/stored/shelf';
import { navigate } from '#core/navigation/navigate';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/layers/message';
import type { PageEvent } from '#core/view/pages/page';
import { code } from '#records/codes/code';
import { bb } from '#session/bb';
import { locateLines } from '../job/lineChanges';
import { readLines } from '../job/lines';
import type { ShownObject } from '../records/objectFigures';
import { withContainers } from '../records/objectRecords';
import { change, codeStamp, entryOf, moveRequest, SEARCH_FAILED } from '../records/objectRequests';
import { readObjects } from '../records/storedObjects';

interface Target {
  id: number;
  table: 'Code' | 'Remcost';
}

let target: Target | undefined;
/** Nothing until it is read, `null` when there is no such row. */
const object = signal<ShownObject | null | undefined>(undefined);

async function read({ id, table }: Target): Promise<ShownObject | undefined> {
  if (table === 'Code') return (await withContainers(await readObjects([id])))[0];
  const [line] = await readLines([id]);
  return line && { ...line, source: 'jobObjects' };
}

async function load(): Promise<void> {
  const wanted = target;
  const row = wanted && (await read(wanted));
  if (wanted === target) object.value = row ?? null;
}

/** The device's copy changes only when the office has moved the object: no log of changes would bring it there later. */
async function locateObject(id: number): Promise<void> {
  const chosen = await location.locate();
  const [row] = await readObjects([id]);
  if (!chosen || !row) return;
  const stamp = codeStamp(chosen.code);
  await change(moveRequest([entryOf({ ...row, ...stamp })], chosen.code, 'inventory'), {
    failure: SEARCH_FAILED,
    async done() {
      const clocation = chosen.code === NO_LOCATION ? '' : chosen.code;
      await code.save({ tableID: id, ...stamp, clocation }, { bypass: true });
      await load();
      void message.alert('Location Updated');
    },
    afterJob: load,
  });
}

function locate(): Promise<unknown> {
  if (!target?.id) return message.alert('No Item Selected');
  return target.table === 'Code' ? locateObject(target.id) : locateLines([target.id], load);
}

const commands: Command[] = [{ text: 'Locate', icon: 'extraLocation', primary: true, run: locate }];

export const objectForm = {
  commands,

  /** With its own pictures, which follow the camera. */
  get shown(): ShownObject | null | undefined {
    const row = object.value;
    return row && { ...row, image: filesOf({ table: target?.table, item: row.tableID }).filter(isPicture) };
  },

  async show({ params, visit }: PageEvent): Promise<void> {
    const table = (params.table ?? bb.get('ObjectForm')) === 'Code' ? 'Code' : 'Remcost';
    target = { id: Number(params.id ?? bb.get('objectTableId')), table };
    visit.afterSync(load);
    await load();
  },
  beforeHide: navigate.finishTask,
  hide(): void {
    bb.del('ObjectForm');
    object.value = undefined;
    target = undefined;
  },
};
