import { condition } from '#core/condition/condition';
import { media } from '#core/media/media';
import { photoBadge, showItemPhotos } from '#core/media/photos/itemPhotos';
import { navigate } from '#core/navigation/navigate';
import { barcode } from '#core/toolkit/barcode/barcode';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import type { PageEvent } from '#core/view/pages/page';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { openObjectPage, packCommands, tickedCommands } from '../editing/packCommands';
import type { ObjectLine } from '../records/objectRecords';
import { copyObject } from './copies';
import { editObjectLine, locateTickedLines, unpackLines } from './lineChanges';
import { lineFilter, objectLines, refreshLines, searchLines, tickedLineIds } from './lines';
import { addObject, packLines } from './newLines';

const moves = { locate: locateTickedLines, pack: packLines, unpack: unpackLines };

/** The job whose lines the search text was meant for. */
let searchedJob = '';

function search(): Promise<void> {
  if (!lineFilter.text) void message.alert('Please enter search text.');
  return searchLines();
}

function scan(code: string): Promise<void> {
  lineFilter.text = code;
  return searchLines();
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
    { text: 'Details', icon: 'info', run: () => openObjectPage(id, 'Remcost') },
    { text: 'Edit', icon: 'edit', run: () => editObjectLine(id) },
    { text: 'Condition', icon: 'condition', run: () => condition.editCondition(id).then(searchLines) },
    { text: 'Copy', icon: 'copy', run: () => copyObject(id) },
    { text: 'Locate', icon: 'extraLocation', run: () => locateTickedLines([id]) },
    { text: 'Reports', icon: 'reports', run: () => reports(rcbarcode) },
    { text: 'Photo', icon: 'camera', run: () => media.addPhoto(id, 'Remcost') },
    { text: 'Images', icon: 'imageView', badge: () => photoBadge(line), run: () => showItemPhotos(line) },
    ...packCommands(() => [id], !!rcpackshortcut, moves),
  ];
};

export const objectsForm = {
  filter: lineFilter,
  lines: objectLines,
  tickedLineIds,
  get: searchLines,
  search,
  add: addObject,
  rowCommands,
  tickedCommands: tickedCommands(() => tickedLineIds.keys, moves),
  tap: (line: ObjectLine): void => objectLines.toggleSelected(line),

  async show({ visit }: PageEvent): Promise<void> {
    const job = current.removal.rnumber;
    if (job !== searchedJob) objectsForm.reset();
    searchedJob = job;
    barcode.enable(visit, { scan });
    visit.onSyncEnd(
      ({ jobs }) => (jobs.includes(job) || objectLines.rows.some((line) => line.isUnconfirmed)) && refreshLines(),
    );
    await searchLines();
  },
  reset(): void {
    lineFilter.text = '';
    objectLines.clear();
    tickedLineIds.clear();
  },
};
