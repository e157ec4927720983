import { batch, untracked } from '@preact/signals-core';
import { isAssetJob } from '#core/app/fineArt';
import { excursion } from '#core/media/photos/piecePhotos';
import { navigate } from '#core/navigation/navigate';
import { attempt } from '#core/view/layers/attempt';
import type { PageEvent } from '#core/view/pages/page';
import type { Visit } from '#core/view/pages/visit';
import { current } from '#session/current';
import { afterAdd } from './adding/afterAdd';
import { placeQuestion } from './adding/catalogueTap';
import { keepLabels, labels, loadLabels } from './adding/numbering';
import { enableBarcodes } from './adding/scanning';
import { forgetAdditions } from './adding/undo';
import { catalogue } from './catalogue/catalogue';
import { forgetTap } from './catalogue/tapped';
import { arrange, arrangement, companySort } from './list/arrangement';
import { focus, focusOn, isSearchedAway } from './list/focus';
import { resetPlace, storedFilter } from './places/choice';
import { lines } from './state/lines';
import { place, placeFilter } from './state/place';
import { hasSideLists, screen, usualMode } from './state/screen';
import { closeCatalogue } from './toolbars';

function startAfresh(): void {
  const isAssets = isAssetJob();
  const mode = isAssets ? 'A' : usualMode();
  batch(() => {
    Object.assign(screen, { isAssets, isAdding: false, mode });
    if (screen.mode === 'E') arrangement.grouping = 'rcroom';
    resetPlace();
    forgetAdditions();
    focus.id = 0;
  });
  Object.assign(labels, { tag: 1, after: undefined });
  placeQuestion.isSettled = false;
}

/** Runs `then` whenever something that `read` reads has changed, whatever `then` reads itself. */
const whenever = (visit: Visit, read: () => unknown, then: () => void): void =>
  visit.follow(() => {
    read();
    untracked(then);
  });

/** Turning the device changes what stands beside what, and nothing else. */
function followWidth(visit: Visit): void {
  // The style sheet divides at the same width.
  const width = matchMedia('(max-width: 599.9px)');
  const measure = () => {
    screen.isPhone = width.matches;
    if (!width.matches) screen.isAdding = false;
  };
  measure();
  width.addEventListener('change', measure);
  visit.onEnd(() => width.removeEventListener('change', measure));
}

function followLayout(visit: Visit): void {
  followWidth(visit);
  visit.follow(() => {
    place.filter = hasSideLists() ? 'ALL' : storedFilter();
  });
  whenever(
    visit,
    () => screen.isAdding,
    () => {
      visit.setBackFunction(screen.isAdding ? closeCatalogue : undefined);
      navigate.showWorkflow(undefined, !screen.isAdding);
      const line = lines.get(focus.id);
      if (!screen.isAdding && line && !isSearchedAway(line)) focusOn(focus.id, false);
    },
  );
  visit.onEnd(() => screen.isAdding && navigate.showWorkflow(undefined, true));
}

function followLists(visit: Visit): void {
  whenever(
    visit,
    () => [screen.mode, placeFilter()],
    () => lines.list.isFilled && lines.relist(),
  );
  for (const list of [lines.list, catalogue.entries])
    whenever(
      visit,
      () => list.searchText,
      () => list.scrollToTop(),
    );
  visit.follow(catalogue.fill);
  visit.on('linesCopied', ({ id }) => void attempt('copy', () => afterAdd(id, visit)));
  visit.afterSync(() => lines.reload());
}

async function show({ visit, isReturn }: PageEvent): Promise<void> {
  const goesOn = isReturn && excursion.job === current.removal.tableID;
  excursion.job = 0;
  if (!goesOn) startAfresh();
  arrange();
  followLayout(visit);
  followLists(visit);
  const opening = lines.open(companySort().map(({ column }) => column));
  await visit.keep(Promise.all([opening, goesOn ? catalogue.load() : catalogue.open()]));
  if (goesOn) focusOn(focus.id, true);
  else loadLabels();
  visit.follow(keepLabels);
  enableBarcodes(visit);
}

function title(): string {
  if (screen.isAssets) return screen.isAdding ? 'Add Assets' : 'Asset Management';
  if (screen.isAdding) return 'Add Inventory';
  return screen.mode === 'A' ? 'Actual Inventory' : 'Estimated Inventory';
}

/** The goods of the current job: the list, and the catalogue from which it grows. */
export const inventoryForm = {
  title,
  show,

  hide(): Promise<void> {
    forgetTap();
    catalogue.close();
    return lines.close();
  },
};
