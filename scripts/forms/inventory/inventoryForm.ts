import { batch, untracked } from '@preact/signals-core';
import { photosOpenedFrom } from '#core/media/photos/itemPhotos';
import { navigate } from '#core/navigation/navigate';
import { attempt } from '#core/view/dialogs/attempt';
import type { PageEvent } from '#core/view/pages/page';
import type { Visit } from '#core/view/pages/visit';
import { isAssetJob } from '#records/jobs/fineArt';
import { current } from '#session/current';
import { placeQuestion } from './adding/catalogueTap';
import { loadLabels, nextLabels, saveLabels } from './adding/numbering';
import { enableBarcodes } from './adding/scanning';
import { showAddedLine } from './adding/showAddedLine';
import { clearAdditions } from './adding/undo';
import { catalogue } from './catalogue/catalogue';
import { clearLastTap } from './catalogue/lastTap';
import { activateLine, activeLine, isHiddenBySearch } from './list/activeLine';
import { applySortAndGroup, arrangement, getCompanySort } from './list/sortAndGroup';
import { loadFilter, resetSelectedPlace } from './places/selectPlace';
import { lines } from './state/lines';
import { getInitialMode, hasSideLists, inventoryState } from './state/screen';
import { createPlaceFilter, selectedPlace } from './state/selectedPlace';
import { closeCatalogue } from './toolbars';

function startAfresh(): void {
  const isAssets = isAssetJob();
  const mode = isAssets ? 'A' : getInitialMode();
  batch(() => {
    Object.assign(inventoryState, { isAssetJob: isAssets, isCatalogueOpen: false, mode });
    if (inventoryState.mode === 'E') arrangement.grouping = 'rcroom';
    resetSelectedPlace();
    clearAdditions();
    activeLine.id = 0;
  });
  Object.assign(nextLabels, { tag: 1, startAfter: undefined });
  placeQuestion.isAnswered = false;
}

/** Runs `then` whenever something that `read` reads has changed, whatever `then` reads itself. */
const whenever = (visit: Visit, read: () => unknown, then: () => void): void =>
  visit.addEffect(() => {
    read();
    untracked(then);
  });

/** Turning the device changes what stands beside what, and nothing else. */
function followWidth(visit: Visit): void {
  // The style sheet divides at the same width.
  const width = matchMedia('(max-width: 599.9px)');
  const measure = () => {
    inventoryState.isPhone = width.matches;
    if (!width.matches) inventoryState.isCatalogueOpen = false;
  };
  measure();
  width.addEventListener('change', measure);
  visit.onEnd(() => width.removeEventListener('change', measure));
}

function followLayout(visit: Visit): void {
  followWidth(visit);
  visit.addEffect(() => {
    selectedPlace.filter = hasSideLists() ? 'ALL' : loadFilter();
  });
  whenever(
    visit,
    () => inventoryState.isCatalogueOpen,
    () => {
      visit.setBackFunction(inventoryState.isCatalogueOpen ? closeCatalogue : undefined);
      navigate.showWorkflow(undefined, !inventoryState.isCatalogueOpen);
      const line = lines.get(activeLine.id);
      if (!inventoryState.isCatalogueOpen && line && !isHiddenBySearch(line)) activateLine(activeLine.id, false);
    },
  );
  visit.onEnd(() => inventoryState.isCatalogueOpen && navigate.showWorkflow(undefined, true));
}

function followLists(visit: Visit): void {
  whenever(
    visit,
    () => [inventoryState.mode, createPlaceFilter()],
    () => lines.list.isLoaded && lines.refilter(),
  );
  for (const list of [lines.list, catalogue.entries])
    whenever(
      visit,
      () => list.searchText,
      () => list.scrollToTop(),
    );
  visit.addEffect(catalogue.updateEntries);
  visit.on('linesCopied', ({ id }) => void attempt('copy', () => showAddedLine(id, visit)));
  visit.onSyncEnd(() => lines.reload());
}

async function show({ visit, isReturn }: PageEvent): Promise<void> {
  const goesOn = isReturn && photosOpenedFrom.job === current.removal.tableID;
  photosOpenedFrom.job = 0;
  if (!goesOn) startAfresh();
  applySortAndGroup();
  followLayout(visit);
  followLists(visit);
  const opening = lines.open(getCompanySort().map(({ column }) => column));
  await visit.throwIfEnded(Promise.all([opening, goesOn ? catalogue.load() : catalogue.open()]));
  if (goesOn) activateLine(activeLine.id, true);
  else loadLabels();
  visit.addEffect(saveLabels);
  enableBarcodes(visit);
}

function title(): string {
  if (inventoryState.isAssetJob) return inventoryState.isCatalogueOpen ? 'Add Assets' : 'Asset Management';
  if (inventoryState.isCatalogueOpen) return 'Add Inventory';
  return inventoryState.mode === 'A' ? 'Actual Inventory' : 'Estimated Inventory';
}

/** The goods of the current job: the list, and the catalogue from which it grows. */
export const inventoryForm = {
  title,
  show,

  hide(): Promise<void> {
    clearLastTap();
    catalogue.close();
    return lines.close();
  },
};
