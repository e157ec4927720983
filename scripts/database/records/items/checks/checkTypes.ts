import type { Column, ConditionList } from '#database/database';
import type { Remcost } from '#database/rows';
import { hasListItem } from '#session/codes';
import { UserFacingError } from '#session/userFacingError';
import { ITEM_TYPES } from '../itemTypes';
import { remcostTable } from '../remcostTable';
import { checkResultColumns, columnsOfCheck, MAX_CHECKS, numbersOfChecks } from './checkColumns';
import { createLocationChange, lastCheckWithTick } from './checkOff';

const createEqualCondition = (name: Column<'Remcost'>, val: string) => ({ name, op: 'eq', val }) as const;

/**
 * The lines that can be checked off: works of art, furniture that is really there and not only estimated, and packed
 * cartons.
 */
const checkableCondition: ConditionList<'Remcost'> = [
  [createEqualCondition('rctype', 'Object')],
  [createEqualCondition('rctype', 'Furniture'), createEqualCondition('rcactuals', 'A')],
  [createEqualCondition('rctype', 'Packing'), createEqualCondition('rcinvent', 'Y')],
];

const readCheckableLines = (jobNumber: string, columns: Column<'Remcost'>[]) =>
  remcostTable.get([{ name: 'rpidnumber', op: 'key', val: jobNumber }, checkableCondition], {
    fields: ['tableID', 'rcdiary', 'rclocation', ...columns],
  });

/** Whether a line is listed at a diary entry. Without an entry, every line counts. */
const isListedAt = ({ rcdiary }: Pick<Remcost, 'rcdiary'>, entryId = ''): boolean =>
  !entryId || hasListItem(rcdiary, entryId);

/** Where and by whom one of the job's checks is done. */
interface CheckPlace {
  /** The number of the check, from 1. */
  num?: number | string;
  location?: string;
  by?: string;
  /** Only lines that are listed at this diary entry get the location and the person. */
  entry?: string;
  /** Items that the check has already found keep their location and person. */
  skipsFoundItems?: boolean;
}

/**
 * Stores the names of a job's checks, such as "Loading,Delivery", in all its lines. All lines need the same list,
 * because a result belongs to a check by its position: with different lists, one check would show the ticks of another.
 * Also stores the location and the person of a check, if they are given.
 */
export async function saveCheckNames(
  checkNames: string,
  jobNumber: string,
  { num: checkNumber = 1, location, by, entry, skipsFoundItems }: CheckPlace = {},
): Promise<number[]> {
  const placeValues: Partial<Remcost> = {
    ...(location && { [`rcmarklocation${checkNumber}`]: location }),
    ...(by && { [`rcmarkby${checkNumber}`]: by }),
  };
  const placeColumns = Object.keys(placeValues) as Column<'Remcost'>[];
  const lines = await readCheckableLines(jobNumber, ['rcmarktypeall', ...placeColumns, ...checkResultColumns]);
  const changes = lines.map((line) => {
    const isFound = line[columnsOfCheck(Number(checkNumber)).result] === 'Y';
    const getsPlace = isListedAt(line, entry) && !(skipsFoundItems && isFound);
    const isAtCheck = getsPlace && location && lastCheckWithTick(line) === Number(checkNumber);
    const values = {
      rcmarktypeall: checkNames,
      ...(getsPlace && placeValues),
      ...(isAtCheck && { rclocation: location }),
    };
    return { line, values };
  });
  const outdatedLines = changes.filter(({ line, values }) =>
    Object.entries(values).some(([column, value]) => line[column as keyof typeof line] !== value),
  );
  // If a colleague finds an item at the same time, their own name and location count.
  const saveOptions = { _defaultedColumns: placeColumns, _isAutomatic: true };
  return remcostTable.save(
    outdatedLines.map(({ line, values }) => ({ ...values, tableID: line.tableID, ...saveOptions })),
  );
}

/** Whether a check has results for items that are not listed at this diary entry. */
export async function hasResultsAtOtherAppointments(
  jobNumber: string,
  checkNumber: number,
  entryId?: string,
): Promise<boolean> {
  const { result: resultColumn } = columnsOfCheck(checkNumber);
  // Found (Y), missing (M), not delivered (D) or not collected (C).
  const hasResult = (line: Pick<Remcost, typeof resultColumn>) => /[YMDC]/.test(line[resultColumn]);
  return (
    !!entryId &&
    (await readCheckableLines(jobNumber, [resultColumn])).some((line) => hasResult(line) && !isListedAt(line, entryId))
  );
}

/**
 * Deletes one of a job's checks in all its lines. The checks after it get the next lower number, and keep their
 * results. Items that only this check has found return to their previous location. If `entryId` is given, the check
 * isn't deleted when it has results at other diary entries.
 */
export async function deleteCheck(
  checkNames: readonly string[],
  jobNumber: string,
  checkNumber: number,
  entryId?: string,
) {
  if (await hasResultsAtOtherAppointments(jobNumber, checkNumber, entryId))
    throw new UserFacingError('Other diary entries have ticks in the check.');
  const allColumnsOf = (number: number) => Object.values(columnsOfCheck(number));
  // Each column takes over the value of the same column in the next check. Those of the last check become empty.
  const movedColumns = numbersOfChecks(checkNumber, MAX_CHECKS).flatMap(allColumnsOf);
  const sourceColumns = movedColumns.slice(allColumnsOf(checkNumber).length);
  const rcmarktypeall = checkNames.toSpliced(checkNumber - 1, 1).join(',');
  const columnsOfEarlierChecks = numbersOfChecks(1, checkNumber - 1).flatMap((number) => [
    columnsOfCheck(number).result,
    columnsOfCheck(number).location,
  ]);
  const lines = await readCheckableLines(jobNumber, [
    'riid',
    'rcunique',
    'rcmarktypeall',
    ...columnsOfEarlierChecks,
    ...movedColumns,
  ]);
  return remcostTable.save(
    lines.map((line) => {
      const newValues = movedColumns.map((column, index) => {
        const sourceColumn = sourceColumns[index];
        return [column, sourceColumn ? line[sourceColumn] : ''] as const;
      });
      const changes = Object.fromEntries(newValues.filter(([column, value]) => line[column] !== value));
      const wasFoundLastInCheck = lastCheckWithTick(line) === checkNumber;
      const locationChange = wasFoundLastInCheck ? createLocationChange(line, { ...line, ...changes }) : {};
      return { tableID: line.tableID, rcmarktypeall, ...changes, ...locationChange, _isAutomatic: true };
    }),
  );
}

/** Reads the names of a job's checks, with commas between, such as "Loading,Delivery". */
export async function getCheckTypes(jobNumber?: string): Promise<string> {
  const [line] = await remcostTable.get(
    [
      { name: 'rpidnumber', op: 'key', val: jobNumber },
      { name: 'rctype', op: 'in', val: ITEM_TYPES },
      createEqualCondition('rcactuals', 'A'),
      // A line that was added after the checks doesn't have their names yet.
      { name: 'rcmarktypeall', op: 'neq' },
    ],
    { fields: ['rcmarktypeall'], limit: 1 },
  );
  return line?.rcmarktypeall ?? '';
}

// The app doesn't call this. It is available to others by name.
export const setCheckTypes = (
  checkNames: string,
  jobNumber: string,
  checkNumber?: number | string,
  location?: string,
  entryId?: string,
  userCode?: string,
): Promise<number[]> =>
  saveCheckNames(checkNames, jobNumber, { num: checkNumber, location, by: userCode, entry: entryId });
