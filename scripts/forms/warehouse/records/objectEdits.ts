import type { Updates } from '#core/sync/sync';
import type { RowValues } from '#core/toolkit/editor/field';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { database } from '#database/database';
import type { Code, Remcost } from '#database/rows';
import { code } from '#records/codes/code';
import { remcost } from '#records/items/remcost';
import { UserFacingError } from '#session/userFacingError';
import { kgsToPounds, poundsToKgs, product } from '#values/units';
import { lineColumnByCodeColumn, objectCodeColumns, objectLineColumns } from './objectColumns';
import type { ObjectLine } from './objectRecords';
import { KEPT_FOR_NEXT_SYNC, requestObjectChange, SAVE_FAILED, toRequestObject } from './objectRequests';

const inPounds = (kilograms: unknown) => kilograms && kgsToPounds(String(kilograms));
const inKilograms = (pounds: unknown) => pounds && poundsToKgs(String(pounds));

/** A form shows one weight, an object has two. */
function withBothWeights(cells: RowValues): RowValues {
  const pairs = [objectLineColumns, objectCodeColumns].filter(({ kgs, lbs }) => kgs in cells || lbs in cells);
  const weights = pairs.flatMap(({ kgs, lbs }) => [
    [kgs, cells[kgs] || inKilograms(cells[lbs])],
    [lbs, cells[lbs] || inPounds(cells[kgs])],
  ]);
  return { ...cells, ...Object.fromEntries(weights) };
}

const figures = ['Length', 'Width', 'Height', 'lbs', 'kgs'] as const;

/** An office may write "0.00" where a line has no size or weight of its own. */
const ownFigures = (line: ObjectLine): RowValues =>
  withBothWeights(
    Object.fromEntries(
      figures.map((fact) => {
        const column = objectLineColumns[fact] as 'rckgs';
        return [column, Number(line[column]) === 0 ? '' : line[column]];
      }),
    ),
  );

/** A line for a form, which sends all that it shows: medium and comments, and what the line doesn't say, are the warehouse's. */
export function toFormLine(line: ObjectLine, object = line.code?.record): ObjectLine {
  const own = { ...line, ...ownFigures(line) };
  const known = (['title', 'maker', 'clientRef', ...figures] as const).map((fact) => {
    const column = objectLineColumns[fact] as 'rcdesc';
    return [column, own[column] || object?.[objectCodeColumns[fact] as 'cdesc'] || line[column]];
  });
  return {
    ...own,
    ...Object.fromEntries(known),
    rcitemfinish: object?.cspecial || line.rcitemfinish,
    rcitemcomment: object?.ccomments || line.rcitemcomment,
  };
}

/** Of a form only what was typed counts: a colleague may have changed the rest since it was opened. */
export function typedValues(row: RowValues, changed: readonly string[]): RowValues {
  const columns = changed.includes('cdate') ? [...changed, 'cdateiso'] : changed;
  return withBothWeights(Object.fromEntries(columns.map((column) => [column, row[column]])));
}

/** What was typed about a job's line, as the warehouse names it; the form has some of the warehouse's own columns too. */
function warehouseCells(typed: RowValues): Partial<Code> {
  const names = new Map([...lineColumnByCodeColumn].map(([name, column]) => [column, name]));
  const cells = Object.entries(typed).flatMap(([column, value]) => {
    const name = column.startsWith('rc') ? names.get(column) : column.replace('cdateiso', 'cdateISO');
    return name ? [[name, value]] : [];
  });
  return Object.fromEntries(cells);
}

/** The line of an object that the warehouse has, for a job that it was not planned for. */
export const newLineFromObject = (object: Partial<Code>) => ({
  ...Object.fromEntries([...lineColumnByCodeColumn].map(([name, column]) => [column, object[name as 'cdesc']])),
  ccode: object.ccode,
  cdesc: object.cdesc,
  ctype: 'Object',
  rcclientnumber: object.cextra,
  rcactuals: 'A',
});

/** A line may stand for several pieces of one weight. */
function withTotals(cells: RowValues, { rcest }: Remcost): RowValues {
  if (!('rckgs' in cells)) return cells;
  const total = (weight: unknown) => (Number(rcest) > 1 ? product(String(weight), rcest, 2) : weight);
  return { ...cells, rckgstotal: total(cells.rckgs), rclbstotal: total(cells.rclbs) };
}

/** Of the office's line only the edited columns count: the rest is older than the marks that have not been sent yet. */
async function takeAnswer(line: Remcost, typed: RowValues, { Reminvent = [] }: Updates): Promise<boolean> {
  const answer = Reminvent.find(({ rcbarcode, riid }) =>
    line.rcbarcode ? rcbarcode === line.rcbarcode : riid === line.riid,
  );
  const edited = Object.entries(answer ?? {}).filter(([column]) => column in typed);
  if (answer) await remcost.save({ ...Object.fromEntries(edited), tableID: line.tableID });
  return !!answer;
}

/** The entries in the change log with which an object of the warehouse waits. */
async function waitingOf({ tableID }: Code): Promise<number[]> {
  const conditions = [
    { name: 'stable', op: 'key', val: 'Code' },
    { name: 'sid', op: 'key', val: tableID },
  ] as const;
  return (await database.q({ table: 'Sync', conditions, fields: ['tableID'] })).map((entry) => entry.tableID);
}

/** Stores it in the warehouse's copy on this device. Answers the entries of that in the change log. */
async function saveObject(object: Code, cells: Partial<Code>): Promise<number[]> {
  const before = await waitingOf(object);
  await code.save({ tableID: object.tableID, ...cells });
  return (await waitingOf(object)).filter((entry) => !before.includes(entry));
}

/**
 * Stores what was typed about a job's line, then sends the whole form. The warehouse's copy on this device takes what was
 * typed too, and goes by itself with the next sync if the office doesn't take the form. Answers whether nothing is lost with
 * the form.
 */
export async function saveObjectLine(
  line: Remcost | undefined,
  entered: RowValues,
  changed: readonly string[],
  object: Code | undefined,
  tell: () => unknown,
): Promise<boolean> {
  if (!line) throw new UserFacingError('The item is gone.');
  const { tableID, rcid, riid, rcinvent, rcbarcode, rpidnumber } = line;
  const typed = withTotals(typedValues(entered, changed), line);
  const own = Object.entries(typed).filter(([column]) => column.startsWith('rc'));
  await remcost.save({ ...Object.fromEntries(own), tableID });
  const tidList = object ? await saveObject(object, warehouseCells(typed)) : [];
  const isKept = !!object || own.length === Object.keys(typed).length;
  // What is kept goes by itself: nobody has to hear of each piece that there is no network.
  if (!changed.length || (isKept && isOffline())) return true;
  const entry = toRequestObject({ ...entered, ...typed, tableID, rcid, riid, rcinvent, rcbarcode });
  const isDone = await requestObjectChange(
    { type: 'SaveObject', rpidnumber, objects: [entry] },
    {
      failure: SAVE_FAILED,
      remark: isKept ? KEPT_FOR_NEXT_SYNC : undefined,
      done: async (updates) => {
        await database.del('Sync', { tidList });
        if (await takeAnswer(line, typed, updates)) tell();
      },
    },
  );
  return isDone || isKept;
}
