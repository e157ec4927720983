import type { RowValues } from '#core/toolkit/editor/field';
import { location, NO_LOCATION } from '#core/toolkit/lookup/location';
import { message } from '#core/view/dialogs/message';
import type { Code } from '#database/rows';
import { code } from '#records/codes/code';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import {
  containerFields,
  groupAsDetails,
  measurementFields,
  objectLineFields,
  referenceField,
  sealColumns,
} from '../editing/objectFields';
import { openOfficeForm } from '../editing/objectForms';
import { showNoObjectMessage } from '../editing/packCommands';
import { objectLineColumns } from '../records/objectColumns';
import { saveObjectLine, toFormLine } from '../records/objectEdits';
import { type ObjectLine, readObjectByNumber } from '../records/objectRecords';
import {
  createLineLocation,
  createMoveRequest,
  currentEntryParam,
  KEPT_FOR_NEXT_SYNC,
  refreshObject,
  requestObjectChange,
  SEARCH_FAILED,
  toRequestObject,
  toRequestObjects,
  UNPACK_FAILED,
} from '../records/objectRequests';
import { readObjectLines, refreshLines, searchLines, tickedLineIds } from './lines';

/** A line's own columns, without those that it shows of its Object code. */
const ownColumns = (row: object): RowValues =>
  Object.fromEntries(
    Object.entries(row).filter(
      ([name]) => !/^(c(?!hid)|projnolabel|sidemarklabel|sourcelabel|isUnconfirmed)/.test(name),
    ),
  );

/** A line belongs to its job: the move is logged on the device first, and reaches the office with the job at the latest. */
export async function locateLines(ids: readonly number[], reload: () => unknown): Promise<void> {
  const chosen = await location.locate();
  if (!chosen) return;
  const lines = await readObjectLines(ids);
  if (!lines.length) return void message.alert('No Item Selected');
  const clocation = chosen.code === NO_LOCATION ? '' : chosen.code;
  const stamp = createLineLocation(clocation);
  await remcost.save(lines.map(({ tableID }) => ({ tableID, ...stamp })));
  const known = lines.flatMap(({ code: object }) => object?.record.tableID ?? []);
  await code.save(known.map((tableID) => ({ tableID, clocation })));
  await reload();
  const objects = lines.map((line) => toRequestObject({ ...ownColumns(line), ...stamp, objectnumber: line.riid }));
  await requestObjectChange(createMoveRequest(objects, clocation, lines[0]?.riid ? 'reminvent' : undefined), {
    failure: SEARCH_FAILED,
    remark: KEPT_FOR_NEXT_SYNC,
    done() {
      tickedLineIds.clear();
      void message.alert('Object Location Changed');
    },
    onJobSent: reload,
  });
}

export const locateTickedLines = (ids: readonly number[]): Promise<void> => locateLines(ids, refreshLines);

export async function unpackLines(ids: readonly number[]): Promise<void> {
  const numbers = (await readObjectLines(ids)).map(({ rcbarcode }) => rcbarcode);
  const [first, ...others] = toRequestObjects(numbers);
  if (!first) return void message.alert('Unable to unpack object');
  const objects = [{ ...first, ...currentEntryParam() }, ...others];
  await requestObjectChange(
    { type: 'UnPack', rpidnumber: current.removal.rnumber, objects, objecttable: 'reminvent' },
    {
      failure: UNPACK_FAILED,
      async done() {
        await searchLines();
        void message.alert('%1 object(s) unpacked', { params: objects.length });
      },
    },
  );
}

const isCase = ({ rcclientnumber }: ObjectLine): boolean => rcclientnumber === 'Container';

const objectOf = async (line: ObjectLine): Promise<Code | undefined> =>
  isCase(line) ? readObjectByNumber(line.rcbarcode) : line.code?.record;

async function saveObject(entry: RowValues, changed: readonly string[]): Promise<boolean> {
  const [line] = await readObjectLines([Number(entry.tableID)]);
  const object = line && (await objectOf(line));
  return saveObjectLine(line, entry, changed, object, () => void message.alert('Object Modified')).finally(
    refreshLines,
  );
}

async function caseForm(line: ObjectLine) {
  const known = await objectOf(line);
  const sealed = (['cspecial', 'cdate', ...sealColumns] as const).map((column) => [column, known?.[column] ?? '']);
  return {
    title: 'Edit Object Case',
    item: { ...toFormLine(line, known), ...Object.fromEntries(sealed), cdateiso: known?.cdateISO ?? '' },
    values: [
      ...groupAsDetails(
        referenceField(objectLineColumns),
        { value: 'rcpacktype', hidden: true },
        ...containerFields(objectLineColumns),
      ),
      ...measurementFields(objectLineColumns),
    ],
  };
}

const artworkForm = (line: ObjectLine) => ({
  title: 'Edit Object',
  item: toFormLine(line),
  values: objectLineFields(line),
});

export async function editObjectLine(id: number): Promise<void> {
  const [known] = await readObjectLines([id]);
  await refreshObject(known?.rcbarcode ?? '', known?.rpidnumber);
  const [line] = await readObjectLines([id]);
  if (!line) return void showNoObjectMessage();
  const form = await (isCase(line) ? caseForm(line) : artworkForm(line));
  await openOfficeForm({ ...form, table: 'Remcost', send: saveObject });
}
