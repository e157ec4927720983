import { location, NO_LOCATION } from '#core/location/location';
import type { Cells } from '#core/toolkit/editor/field';
import { message } from '#core/view/layers/message';
import type { Code } from '#database/rows';
import { code } from '#records/codes/code';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { measures } from '#session/formats/measures';
import {
  artworkFields,
  codeColumns,
  containerFields,
  details,
  lineColumns,
  measurements,
  reference,
  seals,
} from '../editing/objectFields';
import { openForm } from '../editing/objectForms';
import { oneAtATime, tellNoItem } from '../editing/packCommands';
import { notesOf, type ObjectLine, objectNumbered } from '../records/objectRecords';
import {
  change,
  currentDiary,
  entriesOf,
  entryOf,
  KEPT,
  lineStamp,
  moveRequest,
  SAVE_FAILED,
  SEARCH_FAILED,
  UNPACK_FAILED,
} from '../records/objectRequests';
import { get, readLines, refresh, ticks } from './lines';

/** A line's own columns, without those that it shows of its Object code. */
const ownColumns = (row: object): Cells =>
  Object.fromEntries(
    Object.entries(row).filter(
      ([name]) => !/^(c(?!hid)|projnolabel|sidemarklabel|sourcelabel|isUnconfirmed)/.test(name),
    ),
  );

/** A line belongs to its job: the move is logged on the device first, and reaches the office with the job at the latest. */
export async function locateLines(ids: readonly number[], reload: () => unknown): Promise<void> {
  const chosen = await location.locate();
  if (!chosen) return;
  const lines = await readLines(ids);
  if (!lines.length) return void message.alert('No Item Selected');
  const clocation = chosen.code === NO_LOCATION ? '' : chosen.code;
  const stamp = lineStamp(clocation);
  await remcost.save(lines.map(({ tableID }) => ({ tableID, ...stamp })));
  await code.save(lines.flatMap((line) => (line.code ? { tableID: line.code.record.tableID, clocation } : [])));
  await reload();
  const objects = lines.map((line) => entryOf({ ...ownColumns(line), ...stamp, objectnumber: line.riid }));
  await change(moveRequest(objects, clocation, lines[0]?.riid ? 'reminvent' : undefined), {
    failure: SEARCH_FAILED,
    remark: KEPT,
    done() {
      ticks.clear();
      void message.alert('Object Location Changed');
    },
    afterJob: reload,
  });
}

export const locate = (ids: readonly number[]): Promise<void> => locateLines(ids, refresh);

export const unpack = oneAtATime(async (ids: readonly number[]) => {
  const [first, ...others] = entriesOf((await readLines(ids)).map(({ rcbarcode }) => rcbarcode));
  if (!first) return void message.alert('Unable to unpack object');
  const objects = [{ ...first, ...currentDiary() }, ...others];
  await change(
    { type: 'UnPack', rpidnumber: current.removal.rnumber, objects, objecttable: 'reminvent' },
    {
      failure: UNPACK_FAILED,
      async done() {
        await get();
        void message.alert('%1 object(s) unpacked', { params: objects.length });
      },
    },
  );
});

/** The form shows one weight; the line keeps both, and their totals. */
function withBothWeights(row: Cells): Cells {
  const rckgs = 'rckgs' in row ? String(row.rckgs) : measures.poundsToKgs(String(row.rclbs));
  const rclbs = 'rckgs' in row ? measures.kgsToPounds(rckgs) : String(row.rclbs);
  return { ...row, rckgs, rclbs, rckgstotal: rckgs, rclbstotal: rclbs };
}

async function saveObject(typed: Cells, changed: readonly string[]): Promise<boolean> {
  const tableID = Number(typed.tableID);
  const [stored] = await remcost.getByTid(tableID);
  // The form fills a blank weight in from the warehouse. One that the line has and that was left alone stays:
  // the way through the other unit would round it, or make nothing of it.
  const isWeighed = (['rckgs', 'rclbs'] as const).some(
    (column) => column in typed && typed[column] !== stored?.[column],
  );
  const row = isWeighed ? withBothWeights(typed) : typed;
  await remcost.save({ ...ownColumns(row), tableID });
  await refresh();
  // What only the warehouse holds is not kept on the device, and would be lost with the form.
  const isAllKept = changed.every((column) => column.startsWith('rc'));
  const isDone = await change(
    { type: 'SaveObject', rpidnumber: current.removal.rnumber, objects: [entryOf(row)] },
    {
      failure: SAVE_FAILED,
      remark: isAllKept ? KEPT : undefined,
      async done({ Reminvent = [] }) {
        const answer = Reminvent.find(({ rcbarcode }) => rcbarcode === row.rcbarcode);
        if (!answer) return;
        await remcost.save({ ...answer, tableID });
        await get();
        void message.alert('Object Modified');
      },
    },
  );
  return isDone || isAllKept;
}

/** The office takes every field of the form: where the line is blank, it would wipe what the warehouse knows. */
function filledIn(line: ObjectLine, known?: Partial<Code>): ObjectLine {
  const facts = ['title', 'maker', 'clientRef', 'Length', 'Width', 'Height', 'lbs', 'kgs'] as const;
  const cells = facts.map((fact) => {
    const column = lineColumns[fact] as keyof ObjectLine;
    return [column, line[column] || known?.[codeColumns[fact] as keyof Code] || ''];
  });
  return { ...line, ...Object.fromEntries(cells) };
}

async function caseForm(line: ObjectLine) {
  const known = await objectNumbered(line.rcbarcode);
  const sealed = (['cspecial', 'cdate', ...seals] as const).map((column) => [column, known?.[column] ?? '']);
  return {
    title: 'Edit Object Case',
    item: { ...filledIn(line, known), ...Object.fromEntries(sealed), cdateiso: known?.cdateISO ?? '' },
    values: [
      ...details(reference(lineColumns), { value: 'rcpacktype', hidden: true }, ...containerFields(lineColumns)),
      ...measurements(lineColumns),
    ],
  };
}

async function artworkForm(line: ObjectLine) {
  const known = line.code?.record;
  return {
    title: 'Edit Object',
    item: { ...filledIn(line, known), ...(known && (await notesOf(line, known))) },
    values: [
      ...details(reference(lineColumns), ...artworkFields(lineColumns, known)),
      ...measurements(lineColumns, line.rcpackshortcut ? 'Case Measurements' : 'Measurements'),
    ],
  };
}

export async function edit(id: number): Promise<void> {
  const [line] = await readLines([id]);
  if (!line) return void tellNoItem('No Object Item Selected');
  const form = await (line.rcclientnumber === 'Container' ? caseForm(line) : artworkForm(line));
  await openForm({ ...form, table: 'Remcost', send: saveObject });
}
