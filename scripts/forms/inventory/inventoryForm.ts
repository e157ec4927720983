import { batch, untracked } from '@preact/signals-core';
import { photosOpenedFrom } from '#core/media/photos/itemPhotos';
import { navigate } from '#core/navigation/navigate';
import { attempt } from '#core/view/dialogs/attempt';
import type { PageEvent } from '#core/view/pages/page';
import type { PageVisit } from '#core/view/pages/visit';
import { isAssetJob } from '#records/jobs/fineArt';
import { current } from '#session/current';
import { placeQuestion } from './adding/catalogueTap';
import { loadNextLabels, nextLabels, saveNextLabels } from './adding/numbering';
import { enableItemScanning } from './adding/scanning';
import { showItemAndAskForDetails } from './adding/showAddedLine';
import { clearAdditions } from './adding/undo';
import { catalogue } from './catalogue/catalogue';
import { clearLastTap } from './catalogue/lastTap';
import { activateItem, activeItem, isHiddenBySearch } from './list/activeLine';
import { applySortAndGroup, getCompanySort, inventoryGrouping } from './list/sortAndGroup';
import { getStoredPlaceFilter, resetSelectedPlace } from './places/selectPlace';
import { inventoryItems } from './state/lines';
import { getInitialMode, hasSideLists, inventoryState } from './state/screen';
import { createPlaceFilter, selectedPlace } from './state/selectedPlace';
import { closeCatalogue } from './toolbars';

function resetScreen(): void {
  const isAssets = isAssetJob();
  const mode = isAssets ? 'A' : getInitialMode();
  batch(() => {
    Object.assign(inventoryState, { isAssetJob: isAssets, isCatalogueOpen: false, mode });
    if (inventoryState.mode === 'E') inventoryGrouping.column = 'rcroom';
    resetSelectedPlace();
    clearAdditions();
    activeItem.id = 0;
  });
  Object.assign(nextLabels, { itemNumber: 1, numberBeforeStart: undefined });
  placeQuestion.isAnswered = false;
}

/** Signals that `onChange` itself reads don't run it again. */
const runNowAndOnChange = (visit: PageVisit, readSignals: () => unknown, onChange: () => void): void =>
  visit.addEffect(() => {
    readSignals();
    untracked(onChange);
  });

function followScreenWidth(visit: PageVisit): void {
  // The style sheet uses the same width.
  const phoneWidth = matchMedia('(max-width: 599.9px)');
  const updateLayout = () => {
    inventoryState.isPhone = phoneWidth.matches;
    if (!phoneWidth.matches) inventoryState.isCatalogueOpen = false;
  };
  updateLayout();
  phoneWidth.addEventListener('change', updateLayout);
  visit.onEnd(() => phoneWidth.removeEventListener('change', updateLayout));
}

/**
 * On a phone, the open catalogue looks like a page of its own. So the back button closes the catalogue, and the buttons
 * of the workflow are hidden.
 */
function keepLayoutUpdated(visit: PageVisit): void {
  followScreenWidth(visit);
  visit.addEffect(() => {
    // With lists of rooms and destinations beside the items, the user can't choose the filter.
    selectedPlace.filter = hasSideLists() ? 'ALL' : getStoredPlaceFilter();
  });
  const showPreviousAndNext = (isVisible: boolean) => navigate.showWorkflow(undefined, isVisible);
  const updateNavigation = () => {
    const { isCatalogueOpen } = inventoryState;
    visit.setBackFunction(isCatalogueOpen ? closeCatalogue : undefined);
    showPreviousAndNext(!isCatalogueOpen);
    const item = inventoryItems.get(activeItem.id);
    const canScrollToItem = !isCatalogueOpen && item && !isHiddenBySearch(item);
    if (canScrollToItem) activateItem(activeItem.id, false);
  };
  runNowAndOnChange(visit, () => inventoryState.isCatalogueOpen, updateNavigation);
  visit.onEnd(() => inventoryState.isCatalogueOpen && showPreviousAndNext(true));
}

function keepListsUpdated(visit: PageVisit): void {
  runNowAndOnChange(
    visit,
    () => [inventoryState.mode, createPlaceFilter()],
    () => inventoryItems.list.isLoaded && inventoryItems.applyListFilter(),
  );
  for (const list of [inventoryItems.list, catalogue.entries])
    runNowAndOnChange(
      visit,
      () => list.searchText,
      () => list.scrollToTop(),
    );
  visit.addEffect(catalogue.updateEntries);
  visit.on('linesCopied', ({ id }) => void attempt('copy', () => showItemAndAskForDetails(id, visit)));
  visit.onSyncEnd(() => inventoryItems.reload());
}

async function show({ visit, isReturn }: PageEvent): Promise<void> {
  const isBackFromPhotos = isReturn && photosOpenedFrom.jobId === current.removal.tableID;
  photosOpenedFrom.jobId = 0;
  if (!isBackFromPhotos) resetScreen();
  applySortAndGroup();
  keepLayoutUpdated(visit);
  keepListsUpdated(visit);
  const sortColumns = getCompanySort().map(({ column }) => column);
  const loadingItems = inventoryItems.open(sortColumns);
  const loadingCatalogue = isBackFromPhotos ? catalogue.load() : catalogue.open();
  await visit.throwIfEnded(Promise.all([loadingItems, loadingCatalogue]));
  if (isBackFromPhotos) activateItem(activeItem.id, true);
  else loadNextLabels();
  visit.addEffect(saveNextLabels);
  enableItemScanning(visit);
}

function title(): string {
  if (inventoryState.isAssetJob) return inventoryState.isCatalogueOpen ? 'Add Assets' : 'Asset Management';
  if (inventoryState.isCatalogueOpen) return 'Add Inventory';
  return inventoryState.mode === 'A' ? 'Actual Inventory' : 'Estimated Inventory';
}

export const inventoryForm = {
  title,
  show,

  hide(): Promise<void> {
    clearLastTap();
    catalogue.close();
    return inventoryItems.close();
  },
};
