import { message } from '#core/view/dialogs/message';
import { currentVisit } from '#core/view/pages/visit';
import type { InventoryAddWrapper } from '#records/items/adding/itemRequest';
import { createIncrement } from '#records/items/packing/figures';
import { isVoided } from '#records/items/voided';
import { getSetting, isSettingOn } from '#session/codes';
import { addProduct } from '../assets/products';
import { type CatalogueEntry, catalogue, catalogueKeyOfEntry } from '../catalogue/catalogue';
import { recordLineOfTap, recordTap } from '../catalogue/lastTap';
import { markUnpricedIfRepacked } from '../items/changeLines';
import { activateLine } from '../list/activeLine';
import { openPlacePicker } from '../places/placePicker';
import { catalogueKeyOfLine, type Line, type LineChange, modeOf } from '../state/line';
import { lines } from '../state/lines';
import { inventorySettings, inventoryState } from '../state/screen';
import { selectedPlace, toStoredName } from '../state/selectedPlace';
import type { LineWriter } from '../state/writer';
import { addLines, getNewLineDefaults, toItemSource } from './addLines';
import { addManualItem } from './manualItem';
import { showAddedLine } from './showAddedLine';
import { recordAddition } from './undo';

/** Asked once in a visit. Taps that come while it stands open wait for the same answer. */
export const placeQuestion = { isAnswered: false, open: undefined as Promise<boolean> | undefined };

const missingPlace = (): string =>
  [!toStoredName(selectedPlace.room) && 'Room', !toStoredName(selectedPlace.dest) && 'Destination']
    .filter(Boolean)
    .join(' or ');

async function askAboutPlace(): Promise<boolean> {
  const missing = missingPlace();
  const answer = await message.confirm(
    `You have not selected a ${missing}. Are you sure you want to continue to add items?`,
    { title: `No ${missing}`, buttons: ['Continue', 'Select'] },
  );
  return answer === 2 ? openPlacePicker() : answer === 1;
}

/** Adds at once where nothing has to be asked, so that the line goes where the screen stood at the tap. */
async function whenPlaced(add: () => Promise<void>): Promise<void> {
  if (!placeQuestion.isAnswered && !inventoryState.isAssetJob && !inventorySettings.hasVehicles() && missingPlace()) {
    placeQuestion.open ??= askAboutPlace().finally(() => {
      placeQuestion.open = undefined;
    });
    if (!(await currentVisit().throwIfEnded(placeQuestion.open))) return;
  }
  placeQuestion.isAnswered = true;
  const adding = add();
  if (isSettingOn('ClearSearchonFurnitureAdd')) catalogue.entries.search('');
  await adding;
}

/** The estimate line that a further tap on its entry counts up, where the office wants no line for each piece. */
function lineToRaise(entry: CatalogueEntry, { estAct, room, dest }: InventoryAddWrapper): Line | undefined {
  if (estAct !== 'E' || entry.ctype === 'Vehicle' || getSetting('IndividualEst').value !== 'No') return undefined;
  const isOfEntry = (line: Line) => catalogueKeyOfLine(line) === catalogueKeyOfEntry(entry) && modeOf(line) === 'E';
  const isHere = (line: Line) => line.rcroom === room && line.rcto === dest && line.rcautocreate !== 'Y';
  const found = lines.all().filter((line) => isOfEntry(line) && isHere(line) && !isVoided(line));
  return found.sort((a, b) => a.tableID - b.tableID)[0];
}

async function addOrRaise(writer: LineWriter, entry: CatalogueEntry, request: InventoryAddWrapper) {
  const line = lineToRaise(entry, request);
  const [stored] = line ? await writer.read([line.tableID]) : [];
  if (!stored) return { id: (await addLines(writer, [toItemSource(entry)], request))[0], isNew: true };
  const change: LineChange = {
    ...markUnpricedIfRepacked(createIncrement(stored), stored),
    tableID: stored.tableID,
    _countedColumns: ['rcest'],
  };
  await writer.save([change]);
  recordAddition({ ids: [], changedLine: { before: stored, change } });
  return { id: stored.tableID, isNew: false };
}

async function addEntry(entry: CatalogueEntry): Promise<void> {
  const [visit, request] = [currentVisit(), getNewLineDefaults()];
  const add = inventoryState.isAssetJob ? addProduct : addOrRaise;
  recordTap(entry);
  const { id, isNew } = await visit.throwIfEnded(lines.write((writer) => add(writer, entry, request)));
  if (!id) return;
  recordLineOfTap(id, entry);
  if (isNew) await showAddedLine(id, visit);
  else activateLine(id, false);
}

export const selectFurniture = (entry: CatalogueEntry): Promise<void> => whenPlaced(() => addEntry(entry));

export const newItemText = (): string => (inventoryState.isAssetJob ? 'New Product' : 'New Item');

/** What was searched for names it. */
export function selectNewItem(): Promise<void> {
  const name = catalogue.entries.searchText.trim() || newItemText();
  return whenPlaced(() => addManualItem(name));
}
