import { condition } from '#core/condition/condition';
import { media } from '#core/media/media';
import { photoBadge, showPhotos } from '#core/media/photos/piecePhotos';
import { navigate } from '#core/navigation/navigate';
import { barcode } from '#core/toolkit/barcode/barcode';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/layers/message';
import type { PageEvent } from '#core/view/pages/page';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { openObject, packCommands, tickedCommands } from '../editing/packCommands';
import type { ObjectLine } from '../records/objectRecords';
import { copy } from './copies';
import { edit, locate, unpack } from './lineChanges';
import { filter, get, lines, refresh, ticks } from './lines';
import { add, pack } from './newLines';

const moves = { locate, pack, unpack };

/** The job whose lines the search text was meant for. */
let searchedJob = '';

function search(): Promise<void> {
  if (!filter.text) void message.alert('Please enter search text.');
  return get();
}

function scan(code: string): Promise<void> {
  filter.text = code;
  return get();
}

async function reports(rcbarcode: string): Promise<void> {
  if (!rcbarcode) return;
  bb.set('rcbarcode', rcbarcode);
  // Or a label would start with the number of whatever was last looked at in the search.
  bb.set('cnumber', rcbarcode);
  await navigate.toPage('reports.html?isJob=true&isObject=true');
}

const rowCommands = (line: ObjectLine): Command[] => {
  const { tableID: id, rcbarcode, rcpackshortcut } = line;
  return [
    { text: 'Details', icon: 'info', run: () => openObject(id, 'Remcost') },
    { text: 'Edit', icon: 'edit', run: () => edit(id) },
    { text: 'Condition', icon: 'condition', run: () => condition.editCondition(id).then(get) },
    { text: 'Copy', icon: 'copy', run: () => copy(id) },
    { text: 'Locate', icon: 'extraLocation', run: () => locate([id]) },
    { text: 'Reports', icon: 'reports', run: () => reports(rcbarcode) },
    { text: 'Photo', icon: 'camera', run: () => media.addPhoto(id, 'Remcost') },
    { text: 'Images', icon: 'imageView', badge: () => photoBadge(line), run: () => showPhotos(line) },
    ...packCommands(() => [id], !!rcpackshortcut, moves),
  ];
};

export const objectsForm = {
  filter,
  lines,
  ticks,
  get,
  search,
  add,
  rowCommands,
  tickedCommands: tickedCommands(() => ticks.all, moves),
  tap: (line: ObjectLine): void => lines.toggle(line),

  async show({ visit }: PageEvent): Promise<void> {
    const job = current.removal.rnumber;
    if (job !== searchedJob) objectsForm.reset();
    searchedJob = job;
    barcode.enable(visit, { scan });
    visit.afterSync(({ jobs }) => (jobs.includes(job) || lines.rows.some((line) => line.isUnconfirmed)) && refresh());
    await get();
  },
  reset(): void {
    filter.text = '';
    lines.clear();
    ticks.clear();
  },
};
