import type { Cells } from '#core/toolkit/editor/field';
import { location, NO_LOCATION } from '#core/toolkit/lookup/location';
import { message } from '#core/view/layers/message';
import type { Code } from '#database/rows';
import { code } from '#records/codes/code';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { containerFields, details, lineFields, measurements, reference, seals } from '../editing/objectFields';
import { openForm } from '../editing/objectForms';
import { tellNoItem } from '../editing/packCommands';
import { lineColumns } from '../records/objectColumns';
import { forForm, saveLine } from '../records/objectEdits';
import { type ObjectLine, objectNumbered } from '../records/objectRecords';
import {
  byNumbers,
  change,
  currentDiary,
  entryOf,
  fetchObject,
  KEPT,
  lineStamp,
  moveRequest,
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
  const known = lines.flatMap(({ code: object }) => object?.record.tableID ?? []);
  await code.save(known.map((tableID) => ({ tableID, clocation })));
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

export async function unpack(ids: readonly number[]): Promise<void> {
  const numbers = (await readLines(ids)).map(({ rcbarcode }) => rcbarcode);
  const [first, ...others] = byNumbers(numbers);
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
}

const isCase = ({ rcclientnumber }: ObjectLine): boolean => rcclientnumber === 'Container';

const objectOf = async (line: ObjectLine): Promise<Code | undefined> =>
  isCase(line) ? objectNumbered(line.rcbarcode) : line.code?.record;

async function saveObject(entry: Cells, changed: readonly string[]): Promise<boolean> {
  const [line] = await readLines([Number(entry.tableID)]);
  const object = line && (await objectOf(line));
  return saveLine(line, entry, changed, object, () => void message.alert('Object Modified')).finally(refresh);
}

async function caseForm(line: ObjectLine) {
  const known = await objectOf(line);
  const sealed = (['cspecial', 'cdate', ...seals] as const).map((column) => [column, known?.[column] ?? '']);
  return {
    title: 'Edit Object Case',
    item: { ...forForm(line, known), ...Object.fromEntries(sealed), cdateiso: known?.cdateISO ?? '' },
    values: [
      ...details(reference(lineColumns), { value: 'rcpacktype', hidden: true }, ...containerFields(lineColumns)),
      ...measurements(lineColumns),
    ],
  };
}

const artworkForm = (line: ObjectLine) => ({ title: 'Edit Object', item: forForm(line), values: lineFields(line) });

export async function edit(id: number): Promise<void> {
  const [known] = await readLines([id]);
  await fetchObject(known?.rcbarcode ?? '', known?.rpidnumber);
  const [line] = await readLines([id]);
  if (!line) return void tellNoItem();
  const form = await (isCase(line) ? caseForm(line) : artworkForm(line));
  await openForm({ ...form, table: 'Remcost', send: saveObject });
}
