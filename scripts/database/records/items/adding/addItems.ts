import { type Db, database } from '#database/database';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { createQueue } from '#values/queue';
import { varcheck } from '#values/varcheck';
import { jobLineTable } from '../remcostTable';
import { areItemNumbersAutomatic, freeNumbersAfter, readHighestNumber, readNumbersOfUnknownItems } from './itemNumbers';
import type { InventoryAddWrapper, ItemSource, PreservedValues } from './itemRequest';
import { firstNonEmptyText, type LineValues, toInteger } from './itemValues';
import { createNewItem, hasOwnNumber } from './newItem';

/** Without this queue, two quick taps would give both items the same number. */
const enqueueAddition = createQueue();

/** Whether a new item doesn't take over the packer and the pack method of the previous item. */
export const shouldClearPackMethod = (): boolean => isSettingOn('InvAddClearPackAndPackMethod');

function selectPreservedValues(preserved: PreservedValues, { forceType, estAct }: InventoryAddWrapper): LineValues {
  const clearedColumns: string[] = [];
  if (shouldClearPackMethod()) clearedColumns.push('rcpacker', 'rcpackshortcut');
  // A work of art that is only estimated has no label yet.
  if (forceType === 'Object' && estAct === 'E') clearedColumns.push('rcbarcode');
  return Object.fromEntries(
    Object.entries(preserved).filter(([column, value]) => varcheck.isValid(value) && !clearedColumns.includes(column)),
  );
}

/** A work of art doesn't take over the pack method, because the column `rcpackshortcut` contains its container. */
function createRow(source: ItemSource, request: InventoryAddWrapper, preservedValues: LineValues): LineValues {
  const row = { ...createNewItem(source, request, current.removal), ...preservedValues };
  return row.rctype === 'Object' ? { ...row, rcpackshortcut: firstNonEmptyText(source.rcpackshortcut) } : row;
}

interface UnnumberedRow {
  row: LineValues;
  /** The index of its source in `request.items`. */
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

async function assignNumbers(newRows: readonly UnnumberedRow[], request: InventoryAddWrapper, db: Db): Promise<void> {
  const skippedNumbers = request.numList ?? [];
  const firstNumber = toInteger(request.forceNo);
  if (firstNumber > 0) {
    const numbers = freeNumbersAfter(firstNumber - 1, skippedNumbers);
    for (const { row } of newRows) row.rcno = numbers.next().value;
    return;
  }
  const [firstRow] = newRows;
  const areActualItems = request.estAct === 'A';
  if (!firstRow || !areActualItems || !areItemNumbersAutomatic()) return;
  const hasManualStart = request.startManual === 'Y';
  const numbersOfUnknownItems = hasManualStart
    ? []
    : await readNumbersOfUnknownItems(firstRow.row.rpidnumber ?? '', db);
  const lastNumber = await getLastNumber(request, firstRow.row, db);
  const numbers = freeNumbersAfter(lastNumber, [...skippedNumbers, ...numbersOfUnknownItems]);
  // Each entry of `request.items` uses up a number, even if it is empty or has its own number.
  const numbersBySource = Array.from(request.items ?? [], () => numbers.next().value);
  for (const newRow of newRows) if (!newRow.hasOwnNumber) newRow.row.rcno = numbersBySource[newRow.index];
}

/** Returns the row IDs of the new lines. If saving fails, no line is added. */
export async function addJobItems(request: InventoryAddWrapper, preserved: PreservedValues = {}): Promise<number[]> {
  const db = database.getDb();
  const preservedValues = selectPreservedValues(preserved, request);
  const newRows = (request.items ?? []).flatMap((source, index) =>
    source ? [{ row: createRow(source, request, preservedValues), index, hasOwnNumber: hasOwnNumber(source) }] : [],
  );
  const { bypass, changes: changesOfExistingLines = [] } = request;
  return enqueueAddition(async () => {
    await assignNumbers(newRows, request, db);
    const rows = newRows.map(({ row }) => row);
    const rowIds = await jobLineTable.save([...rows, ...changesOfExistingLines], { db, bypass });
    return rowIds.slice(0, rows.length);
  });
}
