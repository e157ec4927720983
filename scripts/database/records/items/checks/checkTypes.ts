import type { Column, ConditionList } from '#database/database';
import type { Remcost } from '#database/rows';
import { hasListItem } from '#session/codes';
import { UserFacingError } from '#session/userFacingError';
import { ITEM_TYPES } from '../itemTypes';
import { remcostTable } from '../remcostTable';
import { columnsOfCheck, MAX_CHECKS, numbersOfChecks, resultColumns } from './checkColumns';
import { createLocationChange, lastCheckWithTick } from './checkOff';

const is = (name: Column<'Remcost'>, val: string) => ({ name, op: 'eq', val }) as const;

/** What is checked off: objects, furniture that is really there, and packed cartons. */
const checkOffLines: ConditionList<'Remcost'> = [
  [is('rctype', 'Object')],
  [is('rctype', 'Furniture'), is('rcactuals', 'A')],
  [is('rctype', 'Packing'), is('rcinvent', 'Y')],
];

const carriers = (job: string, columns: Column<'Remcost'>[]) =>
  remcostTable.get([{ name: 'rpidnumber', op: 'key', val: job }, checkOffLines], {
    fields: ['tableID', 'rcdiary', 'rclocation', ...columns],
  });

const isOf = ({ rcdiary }: Pick<Remcost, 'rcdiary'>, entry = ''): boolean => !entry || hasListItem(rcdiary, entry);

/** Where and by whom one of the checks is done. */
interface CheckPlace {
  /** Its place among the checks, from 1. */
  num?: number | string;
  location?: string;
  by?: string;
  /** The diary entry whose lines alone are told. */
  entry?: string;
  /** What the check has found already is where it was found. */
  stays?: boolean;
}

/**
 * Writes the names of a job's checks onto all its lines, for marks go by their position: under two lists, one check would
 * show the ticks of another.
 */
export async function saveCheckNames(
  list: string,
  job: string,
  { num = 1, location, by, entry, stays }: CheckPlace = {},
): Promise<number[]> {
  // Whoever has found a piece meanwhile has said himself who he is, and where.
  const filled: Partial<Remcost> = {
    ...(location && { [`rcmarklocation${num}`]: location }),
    ...(by && { [`rcmarkby${num}`]: by }),
  };
  const filledColumns = Object.keys(filled) as Column<'Remcost'>[];
  const lines = await carriers(job, ['rcmarktypeall', ...filledColumns, ...resultColumns]);
  const changes = lines.map((line) => {
    const isFilled = isOf(line, entry) && !(stays && line[columnsOfCheck(Number(num)).result] === 'Y');
    const isThere = isFilled && location && lastCheckWithTick(line) === Number(num);
    const cells = { rcmarktypeall: list, ...(isFilled && filled), ...(isThere && { rclocation: location }) };
    return { line, cells };
  });
  const behind = changes.filter(({ line, cells }) =>
    Object.entries(cells).some(([column, value]) => line[column as keyof typeof line] !== value),
  );
  const telling = { _defaultedColumns: filledColumns, _isAutomatic: true };
  return remcostTable.save(behind.map(({ line, cells }) => ({ ...cells, tableID: line.tableID, ...telling })));
}

/** Whether check `seq` has an answer for pieces that don't belong to the diary entry. */
export async function hasResultsOfOtherEntries(job: string, seq: number, rcdiary?: string): Promise<boolean> {
  const { result } = columnsOfCheck(seq);
  return (
    !!rcdiary && (await carriers(job, [result])).some((line) => /[YMDC]/.test(line[result]) && !isOf(line, rcdiary))
  );
}

/**
 * Takes check `seq` out of the job's checks: on every line or on none, the marks of the later ones move down with their
 * names, and what it alone has found is where it was before. From a diary entry, nobody deletes the ticks of another.
 */
export async function deleteCheck(names: readonly string[], job: string, seq: number, rcdiary?: string) {
  if (await hasResultsOfOtherEntries(job, seq, rcdiary))
    throw new UserFacingError('Other diary entries have ticks in the check.');
  const columnsOf = (n: number) => Object.values(columnsOfCheck(n));
  const moved = numbersOfChecks(seq, MAX_CHECKS).flatMap(columnsOf);
  const next = moved.slice(columnsOf(seq).length);
  const rcmarktypeall = names.toSpliced(seq - 1, 1).join(',');
  const earlier = numbersOfChecks(1, seq - 1).flatMap((n) => [columnsOfCheck(n).result, columnsOfCheck(n).location]);
  const lines = await carriers(job, ['riid', 'rcunique', 'rcmarktypeall', ...earlier, ...moved]);
  return remcostTable.save(
    lines.map((line) => {
      const marks = moved.map((column, place) => [column, next[place] ? line[next[place]] : ''] as const);
      const changed = Object.fromEntries(marks.filter(([column, value]) => line[column] !== value));
      const place = lastCheckWithTick(line) === seq ? createLocationChange(line, { ...line, ...changed }) : {};
      return { tableID: line.tableID, rcmarktypeall, ...changed, ...place, _isAutomatic: true };
    }),
  );
}

/** The names of the checks that were begun on a job, with commas between. */
export async function getCheckTypes(job?: string): Promise<string> {
  const [line] = await remcostTable.get(
    [
      { name: 'rpidnumber', op: 'key', val: job },
      { name: 'rctype', op: 'in', val: ITEM_TYPES },
      is('rcactuals', 'A'),
      // A line that was added after the checks were named does not know them yet.
      { name: 'rcmarktypeall', op: 'neq' },
    ],
    { fields: ['rcmarktypeall'], limit: 1 },
  );
  return line?.rcmarktypeall ?? '';
}

// Offered by name; the app itself has no caller.
export const setCheckTypes = (
  list: string,
  job: string,
  seq?: number | string,
  location?: string,
  rcdiary?: string,
  marker?: string,
): Promise<number[]> => saveCheckNames(list, job, { num: seq, location, by: marker, entry: rcdiary });
