import { media } from '#core/media/media';
import { navigate } from '#core/navigation/navigate';
import { sync } from '#core/sync/sync';
import { barcode } from '#core/toolkit/barcode/barcode';
import { showScanIgnoredMessage } from '#core/toolkit/barcode/receivers';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import type { PageEvent } from '#core/view/pages/page';
import type { ReferenceData } from '#database/rows';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { current } from '#session/current';
import { openObjectPage, packCommands, tickedCommands } from '../editing/packCommands';
import { showRequestError } from '../records/objectRequests';
import * as objectActions from './objectChanges';
import { imageCount, openLabelReport, openObjectReports, showImages } from './objectFiles';
import {
  clearSearch,
  exactMatches,
  listedResults,
  refreshResults,
  searchObjects,
  searchState,
  tickedObjectIds,
} from './searchResults';

function createRowCommands({ tableID: id, cnumber, cpackapply: containerNumber }: ReferenceData): Command[] {
  const locateObject = () =>
    tickedObjectIds.size ? message.alert('Unselect All Items Before Locating Single Item') : objectActions.locate([id]);
  return [
    { text: 'Search', icon: 'search', run: () => searchObjects(cnumber) },
    { text: 'Details', icon: 'info', run: () => openObjectPage(id, 'Code') },
    { text: 'Condition', icon: 'condition', run: () => objectActions.editCondition(id) },
    { text: 'Edit', icon: 'edit', run: () => objectActions.edit(id) },
    { text: 'Locate', icon: 'extraLocation', run: locateObject },
    { text: 'Label', icon: 'barcode', run: () => openLabelReport(id) },
    { text: 'Reports', icon: 'reports', run: () => openObjectReports(id) },
    { text: 'Photo', icon: 'camera', run: () => media.addPhoto(id, 'Code') },
    { text: 'Images', icon: 'imageView', badge: () => imageCount(id), run: () => showImages(id) },
    ...packCommands(() => (tickedObjectIds.size ? tickedObjectIds.keys : [id]), !!containerNumber, objectActions),
  ];
}

async function openLastJob(jobNumber: string): Promise<void> {
  if (jobNumber !== current.removal.rnumber) {
    const result = await sync.sendRequest({ rpidnumber: jobNumber }, 'alone');
    if (result.outcome !== 'done') return showRequestError(result, 'Sync Error', '');
  }
  if (await setCurrentRemoval(jobNumber)) await navigate.toPage('menu.html?menu=Jobs');
}

/** This page is about all objects of the warehouse, `objectsForm` only about those of the current job. */
export const searchObjectForm = {
  query: searchState,
  objects: exactMatches,
  contents: listedResults,
  tickedObjectIds,
  search: searchObjects,
  rowCommands: createRowCommands,
  lastRef: openLastJob,
  tickedCommands: tickedCommands(() => tickedObjectIds.keys, objectActions),
  tap: (row: ReferenceData): void => listedResults.toggleSelected(row),

  async show({ visit }: PageEvent): Promise<void> {
    barcode.enable(visit, {
      scan: (scannedCode) => (searchState.isSearching ? showScanIgnoredMessage() : void searchObjects(scannedCode)),
    });
    // The results of the last search are still there, but another page may have moved the objects.
    await refreshResults();
  },
  reset: clearSearch,
};
