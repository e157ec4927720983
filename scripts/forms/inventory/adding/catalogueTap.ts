import { message } from '#core/view/layers/message';
import { currentVisit } from '#core/view/pages/visit';
import type { InventoryAddWrapper } from '#records/items/adding/itemRequest';
import { oneMore } from '#records/items/packing/figures';
import { isVoided } from '#records/items/voided';
import { getSetting, isYes } from '#session/codes';
import { addProduct, editLine } from '../assets/products';
import { catalogue, type Entry } from '../catalogue/catalogue';
import { noteLine, startTap } from '../catalogue/tapped';
import { expandsAfterAdd, focusOn } from '../list/focus';
import { openRooms } from '../places/picker';
import { goodKey, goodOf, type Line, modeOf } from '../state/line';
import { lines } from '../state/lines';
import { place, storedName } from '../state/place';
import { screen, uses } from '../state/screen';
import type { Writer } from '../state/writer';
import { addIn, requestHere, sourceOf } from './addLines';
import { afterAdd } from './afterAdd';
import { addManualItem } from './manualItem';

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
function lineToRaise(entry: Entry, { estAct, room, dest }: InventoryAddWrapper): Line | undefined {
  if (estAct !== 'E' || entry.ctype === 'Vehicle' || getSetting('IndividualEst').value !== 'No') return undefined;
  const good = goodKey(entry.ctype, entry.ccode, entry.cdesc);
  const isOfEntry = (line: Line) => goodOf(line) === good && modeOf(line) === 'E';
  const isHere = (line: Line) => line.rcroom === room && line.rcto === dest && line.rcautocreate !== 'Y';
  const found = lines.all().filter((line) => isOfEntry(line) && isHere(line) && !isVoided(line));
  return found.sort((a, b) => a.tableID - b.tableID)[0];
}

async function addOrRaise(writer: Writer, entry: Entry, request: InventoryAddWrapper) {
  const line = lineToRaise(entry, request);
  const [stored] = line ? await writer.read([line.tableID]) : [];
  if (!stored) return { id: (await addIn(writer, [sourceOf(entry)], request))[0], isNew: true };
  const change = oneMore(stored);
  await writer.save([{ ...change, tableID: stored.tableID, _counted: ['rcest'] }]);
  return { id: stored.tableID, isNew: false };
}

async function addEntry(entry: Entry, request = requestHere()): Promise<void> {
  const visit = currentVisit();
  const add = screen.isAssets ? addProduct : addOrRaise;
  startTap(entry);
  const { id, isNew } = await visit.keep(lines.write((writer) => add(writer, entry, request)));
  if (!id) return;
  noteLine(id, entry);
  if (isNew && entry.ccode) return afterAdd(id, visit);
  focusOn(id, isNew && expandsAfterAdd());
  if (isNew && uses.editorAfterAdd()) await editLine(id, { isNew });
}

export const selectFurniture = (entry: Entry): Promise<void> => whenPlaced(() => addEntry(entry));

export const newItemText = (): string => (screen.isAssets ? 'New Product' : 'New Item');

/** Where the item editor opens after each add, it asks for the name. */
async function askName(): Promise<string> {
  if (screen.isAssets || uses.editorAfterAdd()) return newItemText();
  const { buttonIndex, input1 } = await currentVisit().keep(message.prompt('Description', { title: 'New Item' }));
  return buttonIndex === 1 ? input1.trim() : '';
}

/** What was searched for names the good, be it one of the catalogue's; else its user does. */
export function selectNewItem(): Promise<void> {
  const wanted = catalogue.entries.searchText.trim();
  return whenPlaced(async () => {
    const [request, name] = [requestHere(), wanted || (await askName())];
    const good = name && name !== newItemText() ? await catalogue.named(name) : undefined;
    if (good && (good.ccode || !screen.isAssets)) await addEntry(good, request);
    else if (name) await addManualItem(name);
  });
}
