import type { Updates } from '#core/sync/sync';
import type { Cells } from '#core/toolkit/editor/field';
import { isOffline } from '#core/view/layers/networkCheck';
import type { Code, Remcost } from '#database/rows';
import { code } from '#records/codes/code';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { Refusal } from '#session/refusal';
import { kgsToPounds, poundsToKgs, product } from '#values/units';
import { codeColumns, lineColumnOf, lineColumns } from './objectColumns';
import { change, entryOf, KEPT, SAVE_FAILED } from './objectRequests';

const inPounds = (kilograms: unknown) => kilograms && kgsToPounds(String(kilograms));
const inKilograms = (pounds: unknown) => pounds && poundsToKgs(String(pounds));

/** A form shows one weight, an object has two. */
export function withBothWeights(cells: Cells): Cells {
  const pairs = [lineColumns, codeColumns].filter(({ kgs, lbs }) => kgs in cells || lbs in cells);
  const weights = pairs.flatMap(({ kgs, lbs }) => [
    [kgs, cells[kgs] || inKilograms(cells[lbs])],
    [lbs, cells[lbs] || inPounds(cells[kgs])],
  ]);
  return { ...cells, ...Object.fromEntries(weights) };
}

/** Of a form only what was typed counts: a colleague may have changed the rest since it was opened. */
export function typedIn(row: Cells, changed: readonly string[]): Cells {
  const columns = changed.includes('cdate') ? [...changed, 'cdateiso'] : changed;
  return withBothWeights(Object.fromEntries(columns.map((column) => [column, row[column]])));
}

/** What was typed about a job's line, as the warehouse names it; the form has some of the warehouse's own columns too. */
function warehouseCells(typed: Cells): Partial<Code> {
  const names = new Map([...lineColumnOf].map(([name, column]) => [column, name]));
  const cells = Object.entries(typed).flatMap(([column, value]) => {
    const name = column.startsWith('rc') ? names.get(column) : column.replace('cdateiso', 'cdateISO');
    return name ? [[name, value]] : [];
  });
  return Object.fromEntries(cells);
}

/** The line of an object that the warehouse has, for a job that it was not planned for. */
export const lineFor = (object: Partial<Code>) => ({
  ...Object.fromEntries([...lineColumnOf].map(([name, column]) => [column, object[name as 'cdesc']])),
  ccode: object.ccode,
  cdesc: object.cdesc,
  ctype: 'Object',
  rcclientnumber: object.cextra,
  rcactuals: 'A',
});

/**
 * Sends what was typed about a job's line. The warehouse's copy on this device takes it too, as it does with a move: so it
 * reaches the warehouse with the next sync at the latest. Answers whether nothing is lost with the form.
 */
async function sendLine(
  line: Partial<Remcost>,
  typed: Cells,
  object: Code | undefined,
  done: (updates: Updates) => unknown,
): Promise<boolean> {
  const { tableID, rcid, riid, rcinvent, rcbarcode } = line;
  if (object) await code.save({ tableID: object.tableID, ...warehouseCells(typed) });
  const isKept = !!object || Object.keys(typed).every((column) => column.startsWith('rc'));
  // What is kept goes by itself: nobody has to hear of each piece that there is no network.
  if (!Object.keys(typed).length || (isKept && isOffline())) return true;
  const entry = entryOf({ tableID, rcid, riid, rcinvent, rcbarcode, ...typed });
  const isDone = await change(
    { type: 'SaveObject', rpidnumber: current.removal.rnumber, objects: [entry] },
    { failure: SAVE_FAILED, remark: isKept ? KEPT : undefined, done },
  );
  return isDone || isKept;
}

/** Of the office's line only the edited columns count: the rest is older than the marks that have not been sent yet. */
async function takeAnswer(line: Remcost, typed: Cells, { Reminvent = [] }: Updates): Promise<boolean> {
  const answer = Reminvent.find(({ rcbarcode, riid }) =>
    line.rcbarcode ? rcbarcode === line.rcbarcode : riid === line.riid,
  );
  const edited = Object.entries(answer ?? {}).filter(([column]) => column in typed);
  if (answer) await remcost.save({ ...Object.fromEntries(edited), tableID: line.tableID });
  return !!answer;
}

/** A line may stand for several pieces of one weight. */
function withTotals(typed: Cells, { rcest }: Remcost): Cells {
  if (!('rckgs' in typed)) return typed;
  const total = (weight: unknown) => (Number(rcest) > 1 ? product(String(weight), rcest, 2) : weight);
  return { ...typed, rckgstotal: total(typed.rckgs), rclbstotal: total(typed.rclbs) };
}

/** Stores the line, then sends it. Whatever becomes of that, the next sync takes the line along. */
export async function saveLine(
  line: Remcost | undefined,
  typed: Cells,
  object: Code | undefined,
  tell: () => unknown,
): Promise<boolean> {
  if (!line) throw new Refusal('The item is gone.');
  const news = withTotals(typed, line);
  const own = Object.entries(news).filter(([column]) => column.startsWith('rc'));
  await remcost.save({ ...Object.fromEntries(own), tableID: line.tableID });
  return sendLine(line, news, object, async (updates) => (await takeAnswer(line, news, updates)) && tell());
}
