import { type Db, database } from '#database/database';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { createQueue } from '#values/queue';
import { varcheck } from '#values/varcheck';
import { remcostTable } from '../remcostTable';
import { firstValid, type NewItem, toInteger } from './itemFigures';
import { freeNumbersAfter, hasItemNumbers, readHighestNumber, readNumbersOfUnknownItems } from './itemNumbers';
import type { InventoryAddWrapper, ItemSource, PreservedValues } from './itemRequest';
import { createNewItem, hasOwnNumber } from './newItem';

/** Two quick taps would read the same highest number. */
const inTurn = createQueue();

export const shouldClearPackMethod = (): boolean => isSettingOn('InvAddClearPackAndPackMethod');

function takenOver(preserved: PreservedValues, { forceType, estAct }: InventoryAddWrapper): NewItem {
  const left: string[] = [];
  if (shouldClearPackMethod()) left.push('rcpacker', 'rcpackshortcut');
  // A product that is only planned carries no label yet.
  if (forceType === 'Object' && estAct === 'E') left.push('rcbarcode');
  return Object.fromEntries(
    Object.entries(preserved).filter(([column, value]) => varcheck.isValid(value) && !left.includes(column)),
  );
}

/** Where other goods have their pack methods, an object has the container that it is packed in: it gets none by adding. */
function rowOf(from: ItemSource, request: InventoryAddWrapper, kept: NewItem): NewItem {
  const row = { ...createNewItem(from, request, current.removal), ...kept };
  return row.rctype === 'Object' ? { ...row, rcpackshortcut: firstValid(from.rcpackshortcut) } : row;
}

interface Draft {
  row: NewItem;
  /** Its place among the items asked for. */
  place: number;
  hasOwnNumber: boolean;
}

async function lastNumber({ startManual, startNo }: InventoryAddWrapper, { rpidnumber = '', rcto }: NewItem, db: Db) {
  return startManual === 'Y' ? startNo : readHighestNumber(rpidnumber, rcto ?? '', db);
}

async function number(drafts: readonly Draft[], request: InventoryAddWrapper, db: Db): Promise<void> {
  const forced = toInteger(request.forceNo);
  if (forced > 0) {
    const tags = freeNumbersAfter(forced - 1, request.numList);
    for (const { row } of drafts) row.rcno = tags.next().value;
    return;
  }
  const [first] = drafts;
  if (!first || request.estAct !== 'A' || !hasItemNumbers()) return;
  const taken = request.startManual === 'Y' ? [] : await readNumbersOfUnknownItems(first.row.rpidnumber ?? '', db);
  const numbers = freeNumbersAfter(await lastNumber(request, first.row, db), [...(request.numList ?? []), ...taken]);
  const given = Array.from(request.items ?? [], () => numbers.next().value);
  for (const draft of drafts) if (!draft.hasOwnNumber) draft.row.rcno = given[draft.place];
}

/** Adds job items, all or none, with the next item numbers. Answers their row ids. */
export async function addJobItems(request: InventoryAddWrapper, preserved: PreservedValues = {}): Promise<number[]> {
  const db = database.getDb();
  const kept = takenOver(preserved, request);
  const drafts = (request.items ?? []).flatMap((from, place) =>
    from ? [{ row: rowOf(from, request, kept), place, hasOwnNumber: hasOwnNumber(from) }] : [],
  );
  const { bypass, changes = [] } = request;
  return inTurn(async () => {
    await number(drafts, request, db);
    const rows = drafts.map(({ row }) => row);
    const ids = await remcostTable.save([...rows, ...changes], { db, bypass });
    return ids.slice(0, rows.length);
  });
}
