/*
 * Connects the page for a job's objects with the functions that search, add, edit, move, pack,
 * copy and report on them. Opening the page resets it if the job has changed, turns on the
 * scanner, watches for the end of a sync and then searches. The commands for ticked rows and for a
 * single row run the same actions and differ just in the IDs they pass.
 */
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
import { editObjectOfJob, moveListedObjects, unpackObjectsOfJob } from './lineChanges';
import { listedJobObjects, objectSearch, refreshJobObjects, searchJobObjects, tickedJobObjectIds } from './lines';
import { addObjectToJob, packObjectsOfJob } from './newLines';

const actions = { locate: moveListedObjects, pack: packObjectsOfJob, unpack: unpackObjectsOfJob };

/**
 * Empty at first, so the first visit with a job also resets the form.
 */
let lastJobNumber = '';

/**
 * An empty text brings up the message, but the search still runs and lists the whole job.
 */
function searchAfterTap(): Promise<void> {
  if (!objectSearch.text) void message.alert('Please enter search text.');
  return searchJobObjects();
}

function searchScannedCode(scannedCode: string): Promise<void> {
  objectSearch.text = scannedCode;
  return searchJobObjects();
}

/**
 * Both values must be set before the page opens. An object without a number has no reports to
 * open, so nothing happens.
 */
async function openReports(objectNumber: string): Promise<void> {
  if (!objectNumber) return;
  bb.set('rcbarcode', objectNumber);
  // The report for labels uses this value. Otherwise it would print the last object of the warehouse search.
  bb.set('cnumber', objectNumber);
  await navigate.toPage('reports.html?isJob=true&isObject=true');
}

/**
 * An object counts as packed if its line names a container, which decides between "Pack" and
 * "Unpack".
 */
const createRowCommands = (line: ObjectLine): Command[] => {
  const { tableID: id, rcbarcode: objectNumber, rcpackshortcut: containerNumber } = line;
  return [
    { text: 'Details', icon: 'info', run: () => openObjectPage(id, 'Remcost') },
    { text: 'Edit', icon: 'edit', run: () => editObjectOfJob(id) },
    { text: 'Condition', icon: 'condition', run: () => condition.editCondition(id).then(searchJobObjects) },
    { text: 'Copy', icon: 'copy', run: () => copyObject(id) },
    { text: 'Locate', icon: 'extraLocation', run: () => moveListedObjects([id]) },
    { text: 'Reports', icon: 'reports', run: () => openReports(objectNumber) },
    { text: 'Photo', icon: 'camera', run: () => media.addPhoto(id, 'Remcost') },
    { text: 'Images', icon: 'imageView', badge: () => photoBadge(line), run: () => showItemPhotos(line) },
    ...packCommands(() => [id], !!containerNumber, actions),
  ];
};

/** The search and the ticks stay when the user leaves the page, until they open it for another job. */
export const objectsForm = {
  filter: objectSearch,
  lines: listedJobObjects,
  tickedLineIds: tickedJobObjectIds,
  get: searchJobObjects,
  search: searchAfterTap,
  add: addObjectToJob,
  rowCommands: createRowCommands,
  tickedCommands: tickedCommands(() => tickedJobObjectIds.keys, actions),
  tap: (line: ObjectLine): void => listedJobObjects.toggleSelected(line),

  async show({ visit }: PageEvent): Promise<void> {
    const jobNumber = current.removal.rnumber;
    // Going from job "R1" to an object's page and back keeps the search text, while opening "R2"
    // clears it.
    if (jobNumber !== lastJobNumber) objectsForm.reset();
    lastJobNumber = jobNumber;
    barcode.enable(visit, { scan: searchScannedCode });
    // Refreshes rather than searches, so a sync in the background neither drops the ticks of
    // listed rows nor applies a text that the user is still typing. If the job wasn't updated and
    // no move is open, the list stays as it is.
    visit.onSyncEnd(({ jobs }) => {
      const isJobUpdated = jobs.includes(jobNumber);
      // The sync may have sent a move of an object, which the list then shows as confirmed.
      const hasUnconfirmedMoves = listedJobObjects.rows.some((line) => line.isUnconfirmed);
      return (isJobUpdated || hasUnconfirmedMoves) && refreshJobObjects();
    });
    await searchJobObjects();
  },
  // The text of the last search in `lines` isn't touched here. The search at the end of `show`
  // replaces it.
  reset(): void {
    objectSearch.text = '';
    listedJobObjects.clear();
    tickedJobObjectIds.clear();
  },
};
