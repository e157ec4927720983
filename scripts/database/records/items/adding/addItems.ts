import { type Db, database } from '#database/database';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { createQueue } from '#values/queue';
import { varcheck } from '#values/varcheck';
import { remcostTable } from '../remcostTable';
import { areItemNumbersAutomatic, freeNumbersAfter, readHighestNumber, readNumbersOfUnknownItems } from './itemNumbers';
import type { InventoryAddWrapper, ItemSource, PreservedValues } from './itemRequest';
import { firstNonEmptyText, type LineValues, toInteger } from './itemValues';
import { createNewItem, hasOwnNumber } from './newItem';

/** Items are added one after the other. Otherwise two quick taps would read the same highest number. */
const enqueueAddition = createQueue();

export const shouldClearPackMethod = (): boolean => isSettingOn('InvAddClearPackAndPackMethod');

/** Returns the values of the previous item that a new one takes over. */
function selectPreservedValues(preserved: PreservedValues, { forceType, estAct }: InventoryAddWrapper): LineValues {
  const clearedColumns: string[] = [];
  if (shouldClearPackMethod()) clearedColumns.push('rcpacker', 'rcpackshortcut');
  // A work of art that is only estimated has no label yet.
  if (forceType === 'Object' && estAct === 'E') clearedColumns.push('rcbarcode');
  return Object.fromEntries(
    Object.entries(preserved).filter(([column, value]) => varcheck.isValid(value) && !clearedColumns.includes(column)),
  );
}

/**
 * Returns a new row for the source. A work of art keeps the `rcpackshortcut` of its source: this column holds the
 * container in which it is packed, and not a pack method as for other items.
 */
function createRow(source: ItemSource, request: InventoryAddWrapper, preservedValues: LineValues): LineValues {
  const row = { ...createNewItem(source, request, current.removal), ...preservedValues };
  return row.rctype === 'Object' ? { ...row, rcpackshortcut: firstNonEmptyText(source.rcpackshortcut) } : row;
}

/** A new row that may still need a number. */
interface UnnumberedRow {
  row: LineValues;
  /** The index of its source in the request. */
  index: number;
  hasOwnNumber: boolean;
}

async function getLastNumber(
  { startManual, startNo }: InventoryAddWrapper,
  { rpidnumber = '', rcto }: LineValues,
  db: Db,
) {
  return startManual === 'Y' ? startNo : readHighestNumber(rpidnumber, rcto ?? '', db);
}

/**
 * Gives the new rows their item numbers. If the request names the first number, the numbers continue from there.
 * Otherwise only actual items are numbered, and only if the settings say so.
 */
async function assignNumbers(newRows: readonly UnnumberedRow[], request: InventoryAddWrapper, db: Db): Promise<void> {
  const firstNumber = toInteger(request.forceNo);
  if (firstNumber > 0) {
    const numbers = freeNumbersAfter(firstNumber - 1, request.numList);
    for (const { row } of newRows) row.rcno = numbers.next().value;
    return;
  }
  const [firstRow] = newRows;
  if (!firstRow || request.estAct !== 'A' || !areItemNumbersAutomatic()) return;
  const numbersOfUnknownItems =
    request.startManual === 'Y' ? [] : await readNumbersOfUnknownItems(firstRow.row.rpidnumber ?? '', db);
  const lastNumber = await getLastNumber(request, firstRow.row, db);
  const numbers = freeNumbersAfter(lastNumber, [...(request.numList ?? []), ...numbersOfUnknownItems]);
  // Each source uses up a number, even if it is empty or has its own number.
  const numbersBySource = Array.from(request.items ?? [], () => numbers.next().value);
  for (const newRow of newRows) if (!newRow.hasOwnNumber) newRow.row.rcno = numbersBySource[newRow.index];
}

/**
 * Adds lines to a job, and gives them the next free item numbers. If saving fails, none is added. `preserved` are the
 * values that the items take over from the item before. Returns the row ids of the new lines.
 */
export async function addJobItems(request: InventoryAddWrapper, preserved: PreservedValues = {}): Promise<number[]> {
  const db = database.getDb();
  const preservedValues = selectPreservedValues(preserved, request);
  const newRows = (request.items ?? []).flatMap((source, index) =>
    source ? [{ row: createRow(source, request, preservedValues), index, hasOwnNumber: hasOwnNumber(source) }] : [],
  );
  const { bypass, changes = [] } = request;
  return enqueueAddition(async () => {
    await assignNumbers(newRows, request, db);
    const rows = newRows.map(({ row }) => row);
    const ids = await remcostTable.save([...rows, ...changes], { db, bypass });
    return ids.slice(0, rows.length);
  });
}
