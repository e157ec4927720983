import { message } from '#core/view/layers/message';
import { currentVisit } from '#core/view/pages/visit';
import type { InventoryAddWrapper } from '#records/items/adding/itemRequest';
import { oneMore } from '#records/items/packing/figures';
import { isVoided } from '#records/items/voided';
import { getSetting, isYes } from '#session/codes';
import { addProduct } from '../assets/products';
import { type CatalogueEntry, catalogue, goodIn } from '../catalogue/catalogue';
import { noteLine, startTap } from '../catalogue/tapped';
import { packedHere } from '../items/changeLines';
import { focusOn } from '../list/focus';
import { openRooms } from '../places/picker';
import { goodOf, type Line, type LineChange, modeOf } from '../state/line';
import { lines } from '../state/lines';
import { place, storedName } from '../state/place';
import { screen, uses } from '../state/screen';
import type { Writer } from '../state/writer';
import { addIn, requestHere, sourceOf } from './addLines';
import { afterAdd } from './afterAdd';
import { addManualItem } from './manualItem';
import { noteAddition } from './undo';

/** Asked once in a visit. Taps that come while it stands open wait for the same answer. */
export const placeQuestion = { isSettled: false, open: undefined as Promise<boolean> | undefined };

const missingPlace = (): string =>
  [!storedName(place.room) && 'Room', !storedName(place.dest) && 'Destination'].filter(Boolean).join(' or ');

async function askAboutPlace(): Promise<boolean> {
  const missing = missingPlace();
  const answer = await message.confirm(
    `You have not selected a ${missing}. Are you sure you want to continue to add items?`,
    { title: `No ${missing}`, buttons: ['Continue', 'Select'] },
  );
  return answer === 2 ? openRooms() : answer === 1;
}

/** Adds at once where nothing has to be asked, so that the line goes where the screen stood at the tap. */
async function whenPlaced(add: () => Promise<void>): Promise<void> {
  if (!placeQuestion.isSettled && !screen.isAssets && !uses.vehicles() && missingPlace()) {
    placeQuestion.open ??= askAboutPlace().finally(() => {
      placeQuestion.open = undefined;
    });
    if (!(await currentVisit().keep(placeQuestion.open))) return;
  }
  placeQuestion.isSettled = true;
  const adding = add();
  if (isYes('ClearSearchonFurnitureAdd')) catalogue.entries.search('');
  await adding;
}

/** The estimate line that a further tap on its entry counts up, where the office wants no line for each piece. */
function lineToRaise(entry: CatalogueEntry, { estAct, room, dest }: InventoryAddWrapper): Line | undefined {
  if (estAct !== 'E' || entry.ctype === 'Vehicle' || getSetting('IndividualEst').value !== 'No') return undefined;
  const isOfEntry = (line: Line) => goodOf(line) === goodIn(entry) && modeOf(line) === 'E';
  const isHere = (line: Line) => line.rcroom === room && line.rcto === dest && line.rcautocreate !== 'Y';
  const found = lines.all().filter((line) => isOfEntry(line) && isHere(line) && !isVoided(line));
  return found.sort((a, b) => a.tableID - b.tableID)[0];
}

async function addOrRaise(writer: Writer, entry: CatalogueEntry, request: InventoryAddWrapper) {
  const line = lineToRaise(entry, request);
  const [stored] = line ? await writer.read([line.tableID]) : [];
  if (!stored) return { id: (await addIn(writer, [sourceOf(entry)], request))[0], isNew: true };
  const change: LineChange = { ...packedHere(oneMore(stored), stored), tableID: stored.tableID, _counted: ['rcest'] };
  await writer.save([change]);
  noteAddition({ ids: [], changed: { before: stored, change } });
  return { id: stored.tableID, isNew: false };
}

async function addEntry(entry: CatalogueEntry): Promise<void> {
  const [visit, request] = [currentVisit(), requestHere()];
  const add = screen.isAssets ? addProduct : addOrRaise;
  startTap(entry);
  const { id, isNew } = await visit.keep(lines.write((writer) => add(writer, entry, request)));
  if (!id) return;
  noteLine(id, entry);
  if (isNew) await afterAdd(id, visit);
  else focusOn(id, false);
}

export const selectFurniture = (entry: CatalogueEntry): Promise<void> => whenPlaced(() => addEntry(entry));

export const newItemText = (): string => (screen.isAssets ? 'New Product' : 'New Item');

/** What was searched for names it. */
export function selectNewItem(): Promise<void> {
  const name = catalogue.entries.searchText.trim() || newItemText();
  return whenPlaced(() => addManualItem(name));
}
