import { message } from '#core/view/dialogs/message';
import { currentVisit } from '#core/view/pages/visit';
import type { InventoryAddWrapper } from '#records/items/adding/itemRequest';
import { createQuantityIncrement } from '#records/items/packing/quantityChanges';
import { isVoided } from '#records/items/voided';
import { getSetting, isSettingOn } from '#session/codes';
import { addProduct } from '../assets/products';
import { type CatalogueEntry, catalogue, catalogueKeyOfEntry } from '../catalogue/catalogue';
import { recordLineOfTap, recordTap } from '../catalogue/lastTap';
import { markUnpricedIfRepacked } from '../items/changeLines';
import { activateLine } from '../list/activeLine';
import { openPlacePicker } from '../places/placePicker';
import { catalogueKeyOfLine, type InventoryLine, isCalculatedMaterial, type LineChange, modeOf } from '../state/line';
import { inventoryLines } from '../state/lines';
import { inventorySettings, inventoryState } from '../state/screen';
import { selectedPlace, toStoredPlaceName } from '../state/selectedPlace';
import type { LineWriter } from '../state/writer';
import { addLines, getNewLineDefaults, toItemSource } from './addLines';
import { addManualItem } from './manualItem';
import { showAddedLine } from './showAddedLine';
import { recordAddition } from './undo';

/**
 * The question whether to add items without a room or destination. It is asked only once in a visit. `open` is the
 * pending answer: further taps wait for it too, and don't ask again.
 */
export const placeQuestion = { isAnswered: false, pendingAnswer: undefined as Promise<boolean> | undefined };

/** Returns what the user has not selected: "Room", "Destination", "Room or Destination" or an empty text. */
const getMissingPlace = (): string =>
  [!toStoredPlaceName(selectedPlace.room) && 'Room', !toStoredPlaceName(selectedPlace.dest) && 'Destination']
    .filter(Boolean)
    .join(' or ');

/** Returns whether the user wants to add the item, after they may have selected a room and destination. */
async function confirmMissingPlace(): Promise<boolean> {
  const missing = getMissingPlace();
  const pressedButton = await message.confirm(
    `You have not selected a ${missing}. Are you sure you want to continue to add items?`,
    { title: `No ${missing}`, buttons: ['Continue', 'Select'] },
  );
  return pressedButton === 2 ? openPlacePicker() : pressedButton === 1;
}

/**
 * Adds an item that the user has tapped. Before the first one, asks what to do if no room or destination is selected.
 * Otherwise calls `add` without any delay, so that the item gets the room that is selected at the moment of the tap.
 */
async function confirmPlaceAndAdd(add: () => Promise<void>): Promise<void> {
  const needsPlace = !placeQuestion.isAnswered && !inventoryState.isAssetJob && !inventorySettings.hasVehicles();
  if (needsPlace && getMissingPlace()) {
    placeQuestion.pendingAnswer ??= confirmMissingPlace().finally(() => {
      placeQuestion.pendingAnswer = undefined;
    });
    if (!(await currentVisit().throwIfEnded(placeQuestion.pendingAnswer))) return;
  }
  placeQuestion.isAnswered = true;
  const adding = add();
  if (isSettingOn('ClearSearchonFurnitureAdd')) catalogue.entries.search('');
  await adding;
}

/**
 * Returns the line whose quantity goes up when the user taps the same catalogue entry again: an estimated line in the
 * same room, with the same destination. Returns undefined if the tap should add a new line, for example because the
 * office wants a line for each piece (the setting `IndividualEst`).
 */
function findLineToIncrement(
  entry: CatalogueEntry,
  { estAct, room, dest }: InventoryAddWrapper,
): InventoryLine | undefined {
  if (estAct !== 'E' || entry.ctype === 'Vehicle' || getSetting('IndividualEst').value !== 'No') return undefined;
  const isOfEntry = (line: InventoryLine) =>
    catalogueKeyOfLine(line) === catalogueKeyOfEntry(entry) && modeOf(line) === 'E';
  const isInSamePlace = (line: InventoryLine) => line.rcroom === room && line.rcto === dest;
  const matchingLines = inventoryLines
    .all()
    .filter((line) => isOfEntry(line) && isInSamePlace(line) && !isCalculatedMaterial(line) && !isVoided(line));
  return matchingLines.sort((a, b) => a.tableID - b.tableID)[0];
}

/**
 * Adds a line for a catalogue entry, or adds one to the quantity of a line that already exists. Returns the line's ID.
 */
async function addOrIncrementLine(writer: LineWriter, entry: CatalogueEntry, request: InventoryAddWrapper) {
  const line = findLineToIncrement(entry, request);
  const [stored] = line ? await writer.read([line.tableID]) : [];
  if (!stored) return { id: (await addLines(writer, [toItemSource(entry)], request))[0], isNew: true };
  const change: LineChange = {
    ...markUnpricedIfRepacked(createQuantityIncrement(stored), stored),
    tableID: stored.tableID,
    _countedColumns: ['rcest'],
  };
  await writer.save([change]);
  recordAddition({ newLineIds: [], changedLine: { before: stored, change } });
  return { id: stored.tableID, isNew: false };
}

async function addEntry(entry: CatalogueEntry): Promise<void> {
  const visit = currentVisit();
  const request = getNewLineDefaults();
  const add = inventoryState.isAssetJob ? addProduct : addOrIncrementLine;
  recordTap(entry);
  const { id, isNew } = await visit.throwIfEnded(inventoryLines.write((writer) => add(writer, entry, request)));
  if (!id) return;
  recordLineOfTap(id, entry);
  if (isNew) await showAddedLine(id, visit);
  else activateLine(id, false);
}

export const selectFurniture = (entry: CatalogueEntry): Promise<void> => confirmPlaceAndAdd(() => addEntry(entry));

export const newItemText = (): string => (inventoryState.isAssetJob ? 'New Product' : 'New Item');

/** Adds an item that is not in the catalogue. Its name is the text that the user has searched for. */
export function selectNewItem(): Promise<void> {
  const name = catalogue.entries.searchText.trim() || newItemText();
  return confirmPlaceAndAdd(() => addManualItem(name));
}
