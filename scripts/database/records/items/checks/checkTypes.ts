import type { Column, ConditionList } from '#database/database';
import type { Remcost } from '#database/rows';
import { remcostTable } from '../remcostTable';
import { noteChange } from './checkChanges';
import { checkNumbers, letterColumns, MOST_CHECKS, markColumns, namesIn } from './checkColumns';
import { lastFoundIn } from './checkMarks';

const is = (name: Column<'Remcost'>, val: string) => ({ name, op: 'eq', val }) as const;

/** What is checked off: objects, furniture that is really there, and packed cartons. */
const checkOffLines: ConditionList<'Remcost'> = [
  [is('rctype', 'Object')],
  [is('rctype', 'Furniture'), is('rcactuals', 'A')],
  [is('rctype', 'Packing'), is('rcinvent', 'Y')],
];

const carriers = (job: string, rcdiary: string | undefined, columns: Column<'Remcost'>[]) =>
  remcostTable.get(
    [{ name: 'rpidnumber', op: 'key', val: job }, { name: 'rcdiary', op: 'cnob', val: rcdiary }, checkOffLines],
    { fields: ['tableID', ...columns] },
  );

/**
 * Writes the names of a job's checks onto its lines, and where and by whom check `seq` is done, if given: what it has
 * found already is there too. With a diary entry, only onto the lines of that entry.
 */
export async function setCheckTypes(
  list: string,
  job: string,
  seq: number | string = 1,
  location?: string,
  rcdiary?: string,
  marker?: string,
): Promise<number[]> {
  // Whoever has found a piece meanwhile has said himself who he is, and where.
  const filled: Partial<Remcost> = {
    ...(location && { [`rcmarklocation${seq}`]: location }),
    ...(marker && { [`rcmarkby${seq}`]: marker }),
  };
  const values: Partial<Remcost> = { rcmarktypeall: list, ...filled };
  const lines = await carriers(job, rcdiary, [
    ...(Object.keys(values) as Column<'Remcost'>[]),
    'rclocation',
    ...letterColumns,
  ]);
  const now = namesIn(list);
  await noteChange(job, namesIn(lines.find((line) => line.rcmarktypeall)?.rcmarktypeall), now, (changes) => ({
    ...changes,
    from: now.map((_, place) => changes.from[place] ?? 0),
  }));
  const changes = lines.map((line) => {
    const isThere = location && lastFoundIn(line) === Number(seq);
    return { line, news: { ...values, ...(isThere && { rclocation: location }) } };
  });
  const behind = changes.filter(({ line, news }) =>
    Object.entries(news).some(([column, value]) => line[column as keyof Remcost] !== value),
  );
  const telling = { _filled: Object.keys(filled) as Column<'Remcost'>[], _unasked: true };
  return remcostTable.save(behind.map(({ line, news }) => ({ ...news, tableID: line.tableID, ...telling })));
}

/** Takes check `seq` out of the job's checks: on every line or on none, the marks of the later ones move down with their names. */
export async function deleteCheckType(names: readonly string[], job: string, seq: number, rcdiary?: string) {
  const columnsOf = (n: number) => Object.values(markColumns(n));
  const moved = checkNumbers(seq, MOST_CHECKS).flatMap(columnsOf);
  const next = moved.slice(columnsOf(seq).length);
  const left = names.toSpliced(seq - 1, 1);
  const rcmarktypeall = left.join(',');
  const lines = await carriers(job, rcdiary, moved);
  const marked = lines.filter((line) => line[markColumns(seq).off]).map(({ tableID }) => tableID);
  await noteChange(job, names, left, ({ from, deleted, ...changes }) => ({
    ...changes,
    from: from.toSpliced(seq - 1, 1),
    deleted: { ...deleted, [changes.names[from[seq - 1]! - 1] ?? '']: marked },
  }));
  return remcostTable.save(
    lines.map((line) => {
      const marks = moved.map((column, place) => [column, next[place] ? line[next[place]] : ''] as const);
      const changed = marks.filter(([column, value]) => line[column] !== value);
      return { tableID: line.tableID, rcmarktypeall, ...Object.fromEntries(changed), _unasked: true };
    }),
  );
}

/** The names of the checks that were begun on a job, with commas between. */
export async function getCheckTypes(job?: string): Promise<string> {
  const [line] = await remcostTable.get(
    [
      { name: 'rpidnumber', op: 'key', val: job },
      { name: 'rctype', op: 'in', val: 'Furniture,Object,Packing' },
      is('rcactuals', 'A'),
      // A line that was added after the checks were named does not know them yet.
      { name: 'rcmarktypeall', op: 'neq' },
    ],
    { fields: ['rcmarktypeall'], limit: 1 },
  );
  return line?.rcmarktypeall ?? '';
}
