/*
 * Adds to the inventory what the user taps in the catalogue or names in its search field. Both
 * kinds of tap go through `confirmPlaceAndAdd`, which may first ask for a room or destination and
 * then runs the `add` it was given. For a catalogue entry, one write either raises the quantity of
 * a matching line or stores a new line, and the line is activated afterwards. `placeQuestion` is
 * shared by all taps, and nothing here sets `isAnswered` back to false.
 */
import { message } from '#core/view/dialogs/message';
import { currentVisit } from '#core/view/pages/visit';
import type { InventoryAddWrapper } from '#records/items/adding/itemRequest';
import { createQuantityIncrement } from '#records/items/packing/quantityChanges';
import { isVoided } from '#records/items/voided';
import { getSetting, isSettingOn } from '#session/codes';
import { addProduct } from '../assets/products';
import { type CatalogueEntry, catalogue, catalogueKeyOfEntry } from '../catalogue/catalogue';
import { recordItemOfTap, recordTap } from '../catalogue/lastTap';
import { addPendingPriceIfRepacked } from '../items/changeLines';
import { activateItem } from '../list/activeLine';
import { openPlacePicker } from '../places/placePicker';
import { catalogueKeyOfItem, type InventoryItem, type ItemChange, isCalculatedMaterial, modeOf } from '../state/line';
import { inventoryItems } from '../state/lines';
import { inventorySettings, inventoryState } from '../state/screen';
import { selectedPlace, toStoredPlaceName } from '../state/selectedPlace';
import type { ItemWriter } from '../state/writer';
import { addInventoryItems, getNewItemDefaults, toItemSource } from './addLines';
import { addManualItem } from './manualItem';
import { showItemAndAskForDetails } from './showAddedLine';
import { recordAddition } from './undo';

/**
 * The user is only asked before the first new item whether to continue without a room or destination. Until they
 * answer, further taps wait for the `pendingAnswer`, too.
 */
export const placeQuestion = { isAnswered: false, pendingAnswer: undefined as Promise<boolean> | undefined };

/**
 * An empty text means that nothing is missing, and the caller then skips the question. With a room
 * but no destination this gives "Destination", with neither "Room or Destination".
 */
function getMissingPlace(): string {
  const hasRoom = !!toStoredPlaceName(selectedPlace.room);
  const hasDestination = !!toStoredPlaceName(selectedPlace.dest);
  return [!hasRoom && 'Room', !hasDestination && 'Destination'].filter(Boolean).join(' or ');
}

async function confirmMissingPlace(): Promise<boolean> {
  const missing = getMissingPlace();
  const pressedButton = await message.confirm(
    `You have not selected a ${missing}. Are you sure you want to continue to add items?`,
    { title: `No ${missing}`, buttons: ['Continue', 'Select'] },
  );
  // Buttons count from 1 in the order of the array. Any other result leaves both constants false,
  // so the tap adds nothing.
  const wantsToContinue = pressedButton === 1;
  const wantsToSelect = pressedButton === 2;
  return wantsToSelect ? openPlacePicker() : wantsToContinue;
}

/**
 * Without a question, `add` is called synchronously. Otherwise the item could get a room that the user selects only
 * after the tap.
 */
async function confirmPlaceAndAdd(add: () => Promise<void>): Promise<void> {
  const needsPlace = !placeQuestion.isAnswered && !inventoryState.isAssetJob && !inventorySettings.hasVehicles();
  if (needsPlace && getMissingPlace()) {
    // Taps during the open question share one promise, and after a "yes" each of them adds its own
    // item. It is cleared once settled, so that after a "no" the next tap asks again instead of
    // reusing the old answer.
    placeQuestion.pendingAnswer ??= confirmMissingPlace().finally(() => {
      placeQuestion.pendingAnswer = undefined;
    });
    const isConfirmed = await currentVisit().throwIfEnded(placeQuestion.pendingAnswer);
    if (!isConfirmed) return;
  }
  // Also set if no question was needed, so a place that is cleared after the first item doesn't
  // bring the question up.
  placeQuestion.isAnswered = true;
  const adding = add();
  if (isSettingOn('ClearSearchonFurnitureAdd')) catalogue.entries.search('');
  await adding;
}

/** Taps only increase the quantity of estimated furniture and cartons, and only if `IndividualEst` is "No". */
function findItemToIncrement(
  entry: CatalogueEntry,
  { estAct: mode, room, dest: destination }: InventoryAddWrapper,
): InventoryItem | undefined {
  const isEstimate = mode === 'E';
  const isVehicle = entry.ctype === 'Vehicle';
  if (!isEstimate || isVehicle || getSetting('IndividualEst').value !== 'No') return undefined;
  const isOfEntry = (item: InventoryItem) =>
    catalogueKeyOfItem(item) === catalogueKeyOfEntry(entry) && modeOf(item) === 'E';
  const isInSamePlace = ({ rcroom: itemRoom, rcto: itemDestination }: InventoryItem) =>
    itemRoom === room && itemDestination === destination;
  const matchingItems = inventoryItems
    .all()
    .filter((item) => isOfEntry(item) && isInSamePlace(item) && !isCalculatedMaterial(item) && !isVoided(item));
  // The lowest `tableID` counts as the oldest. Sorting in place is fine here, because `filter` has
  // already made a new array.
  const [oldestItem] = matchingItems.sort((a, b) => a.tableID - b.tableID);
  return oldestItem;
}

async function addOrIncrementItem(writer: ItemWriter, entry: CatalogueEntry, request: InventoryAddWrapper) {
  const item = findItemToIncrement(entry, request);
  // The line is read again through the writer, as the change is calculated from the stored values.
  // If nothing comes back, the tap adds a new item instead.
  const [stored] = item ? await writer.read([item.tableID]) : [];
  if (!stored) {
    const [newId] = await addInventoryItems(writer, [toItemSource(entry)], request);
    return { id: newId, isNew: true };
  }
  const change: ItemChange = {
    ...addPendingPriceIfRepacked(createQuantityIncrement(stored), stored),
    tableID: stored.tableID,
    _countedColumns: ['rcest'],
  };
  await writer.save([change]);
  // Recorded only after the save, so a failed save leaves no change to undo.
  recordAddition({ newItemIds: [], changedItem: { before: stored, change } });
  return { id: stored.tableID, isNew: false };
}

async function addEntry(entry: CatalogueEntry): Promise<void> {
  const visit = currentVisit();
  // Read before the first `await`, so the item keeps the defaults that applied when `addEntry` was
  // called, even if the write has to wait.
  const request = getNewItemDefaults();
  const add = inventoryState.isAssetJob ? addProduct : addOrIncrementItem;
  recordTap(entry);
  const { id, isNew } = await visit.throwIfEnded(inventoryItems.write((writer) => add(writer, entry, request)));
  if (!id) return;
  recordItemOfTap(id, entry);
  if (isNew) await showItemAndAskForDetails(id, visit);
  else activateItem(id, false); // without showing its buttons
}

/** Adds an entry of the catalogue to the inventory. */
export const selectFurniture = (entry: CatalogueEntry): Promise<void> => confirmPlaceAndAdd(() => addEntry(entry));

export const newItemText = (): string => (inventoryState.isAssetJob ? 'New Product' : 'New Item');

export function selectNewItem(): Promise<void> {
  // Read at the tap, before a question can wait or the search is cleared. " Sofa " becomes "Sofa",
  // and a search of only spaces gives the default name.
  const name = catalogue.entries.searchText.trim() || newItemText();
  return confirmPlaceAndAdd(() => addManualItem(name));
}
