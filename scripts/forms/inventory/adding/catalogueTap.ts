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
 * Whether the user was already asked if they want to add items without a room or destination. They are asked only once
 * while the inventory is open. Until they answer, further taps wait for the `pendingAnswer` too.
 */
export const placeQuestion = { isAnswered: false, pendingAnswer: undefined as Promise<boolean> | undefined };

/**
 * Returns what the user still has to select for new items: "Room", "Destination", "Room or Destination" or an empty
 * text.
 */
function getMissingPlace(): string {
  const hasRoom = !!toStoredPlaceName(selectedPlace.room);
  const hasDestination = !!toStoredPlaceName(selectedPlace.dest);
  return [!hasRoom && 'Room', !hasDestination && 'Destination'].filter(Boolean).join(' or ');
}

/**
 * Warns the user that new items will have no room or destination, and lets them select one. Returns whether to add the
 * item that they have tapped.
 */
async function confirmMissingPlace(): Promise<boolean> {
  const missing = getMissingPlace();
  const pressedButton = await message.confirm(
    `You have not selected a ${missing}. Are you sure you want to continue to add items?`,
    { title: `No ${missing}`, buttons: ['Continue', 'Select'] },
  );
  const wantsToContinue = pressedButton === 1;
  const wantsToSelect = pressedButton === 2;
  return wantsToSelect ? openPlacePicker() : wantsToContinue;
}

/**
 * Adds an item that the user has tapped. If no room or destination is selected, asks before the first item whether to
 * continue without it. Without a question, `add` is called synchronously. Otherwise the item could get a room that the
 * user selects only after the tap.
 */
async function confirmPlaceAndAdd(add: () => Promise<void>): Promise<void> {
  const needsPlace = !placeQuestion.isAnswered && !inventoryState.isAssetJob && !inventorySettings.hasVehicles();
  if (needsPlace && getMissingPlace()) {
    placeQuestion.pendingAnswer ??= confirmMissingPlace().finally(() => {
      placeQuestion.pendingAnswer = undefined;
    });
    const isConfirmed = await currentVisit().throwIfEnded(placeQuestion.pendingAnswer);
    if (!isConfirmed) return;
  }
  placeQuestion.isAnswered = true;
  const adding = add();
  if (isSettingOn('ClearSearchonFurnitureAdd')) catalogue.entries.search('');
  await adding;
}

/**
 * Returns the existing item whose quantity is increased when the user taps the same furniture in the catalogue again.
 * This is an estimated item in the same room, with the same destination. Returns undefined if the tap should add a new
 * item, for example because the office wants to list each piece separately (the setting `IndividualEst`).
 */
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
  const [oldestItem] = matchingItems.sort((a, b) => a.tableID - b.tableID);
  return oldestItem;
}

/**
 * Adds an item to the inventory when the user taps an entry of the catalogue. If the inventory already has this item,
 * increases its quantity by 1 instead. Returns the row ID of the item.
 */
async function addOrIncrementItem(writer: ItemWriter, entry: CatalogueEntry, request: InventoryAddWrapper) {
  const item = findItemToIncrement(entry, request);
  const [stored] = item ? await writer.read([item.tableID]) : [];
  if (!stored) {
    const [newId] = await addInventoryItems(writer, [toItemSource(entry)], request);
    return { id: newId, isNew: true };
  }
  const change: ItemChange = {
    ...addPendingPriceIfRepacked(createQuantityIncrement(stored), stored),
    tableID: stored.tableID,
    // The quantity was increased by 1. If a colleague increases it at the same time, both increases are added.
    _countedColumns: ['rcest'],
  };
  await writer.save([change]);
  recordAddition({ newItemIds: [], changedItem: { before: stored, change } });
  return { id: stored.tableID, isNew: false };
}

/** Adds the tapped entry of the catalogue to the inventory, and then shows the new or changed item. */
async function addEntry(entry: CatalogueEntry): Promise<void> {
  const visit = currentVisit();
  const request = getNewItemDefaults();
  const add = inventoryState.isAssetJob ? addProduct : addOrIncrementItem;
  recordTap(entry);
  const { id, isNew } = await visit.throwIfEnded(inventoryItems.write((writer) => add(writer, entry, request)));
  if (!id) return;
  recordItemOfTap(id, entry);
  if (isNew) await showItemAndAskForDetails(id, visit);
  else activateItem(id, false); // without showing its buttons
}

export const selectFurniture = (entry: CatalogueEntry): Promise<void> => confirmPlaceAndAdd(() => addEntry(entry));

export const newItemText = (): string => (inventoryState.isAssetJob ? 'New Product' : 'New Item');

/** Adds an item that is not in the catalogue. Its name is the text that the user has searched for. */
export function selectNewItem(): Promise<void> {
  const name = catalogue.entries.searchText.trim() || newItemText();
  return confirmPlaceAndAdd(() => addManualItem(name));
}
