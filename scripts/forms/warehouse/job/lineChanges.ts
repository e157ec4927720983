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
import { openServerForm } from '../editing/objectForms';
import { showNoObjectMessage } from '../editing/packCommands';
import { objectLineColumns } from '../records/objectColumns';
import { saveObjectLine, toFormLine } from '../records/objectEdits';
import { type ObjectLine, readObjectByNumber } from '../records/objectRecords';
import {
  createDiaryEntryParameter,
  createMoveRequest,
  KEPT_FOR_NEXT_SYNC,
  lineLocationValues,
  refreshObject,
  requestObjectChange,
  SEARCH_FAILED,
  toRequestObject,
  toRequestObjects,
  UNPACK_FAILED,
} from '../records/objectRequests';
import { readObjectLines, refreshLines, searchLines, tickedLineIds } from './lines';

/**
 * Returns the columns of a job's line, without those that `joinObjectCodes` has added from its object in the warehouse,
 * such as `cdesc`.
 */
const removeObjectColumns = (line: object): RowValues =>
  Object.fromEntries(
    Object.entries(line).filter(
      ([column]) => !/^(c(?!hid)|projnolabel|sidemarklabel|sourcelabel|isUnconfirmed)/.test(column),
    ),
  );

/**
 * Moves lines of the job to a location that the user selects. The move is stored on this device first. Then the office
 * is asked to move the objects. If that fails, the move is sent with the next sync of the job.
 */
export async function locateLines(ids: readonly number[], reload: () => unknown): Promise<void> {
  const selectedLocation = await location.locate();
  if (!selectedLocation) return;
  const lines = await readObjectLines(ids);
  if (!lines.length) return void message.alert('No Item Selected');
  const clocation = selectedLocation.code === NO_LOCATION ? '' : selectedLocation.code;
  const lineLocation = lineLocationValues(clocation);
  await remcost.save(lines.map(({ tableID }) => ({ tableID, ...lineLocation })));
  const objectIds = lines.flatMap((line) => line.code?.record.tableID ?? []);
  await code.save(objectIds.map((tableID) => ({ tableID, clocation })));
  await reload();
  const requestObjects = lines.map((line) =>
    toRequestObject({ ...removeObjectColumns(line), ...lineLocation, objectnumber: line.riid }),
  );
  await requestObjectChange(createMoveRequest(requestObjects, clocation, lines[0]?.riid ? 'reminvent' : undefined), {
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

/** Has the office take objects out of their containers. */
export async function unpackLines(ids: readonly number[]): Promise<void> {
  const numbers = (await readObjectLines(ids)).map(({ rcbarcode }) => rcbarcode);
  const [firstObject, ...otherObjects] = toRequestObjects(numbers);
  if (!firstObject) return void message.alert('Unable to unpack object');
  const objects = [{ ...firstObject, ...createDiaryEntryParameter() }, ...otherObjects];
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

const isContainer = ({ rcclientnumber }: ObjectLine): boolean => rcclientnumber === 'Container';

/** Returns the row that the warehouse has for a line, if it is on this device. A container is found by its number. */
const readWarehouseObject = async (line: ObjectLine): Promise<Code | undefined> =>
  isContainer(line) ? readObjectByNumber(line.rcbarcode) : line.code?.record;

async function saveForm(values: RowValues, changedColumns: readonly string[]): Promise<boolean> {
  const [line] = await readObjectLines([Number(values.tableID)]);
  const object = line && (await readWarehouseObject(line));
  const onConfirmed = () => void message.alert('Object Modified');
  return saveObjectLine(line, values, changedColumns, object, onConfirmed).finally(refreshLines);
}

/** The form for a container. Its security check and its seals are only stored in the warehouse. */
async function createContainerForm(line: ObjectLine) {
  const object = await readWarehouseObject(line);
  const securityValues = (['cspecial', 'cdate', ...sealColumns] as const).map((column) => [
    column,
    object?.[column] ?? '',
  ]);
  return {
    title: 'Edit Object Case',
    item: { ...toFormLine(line, object), ...Object.fromEntries(securityValues), cdateiso: object?.cdateISO ?? '' },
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

const createArtworkForm = (line: ObjectLine) => ({
  title: 'Edit Object',
  item: toFormLine(line),
  values: objectLineFields(line),
});

/** Opens the form for an object of the job, with the latest data of the office. */
export async function editObjectLine(id: number): Promise<void> {
  const [storedLine] = await readObjectLines([id]);
  await refreshObject(storedLine?.rcbarcode ?? '', storedLine?.rpidnumber);
  const [line] = await readObjectLines([id]);
  if (!line) return void showNoObjectMessage();
  const form = await (isContainer(line) ? createContainerForm(line) : createArtworkForm(line));
  await openServerForm({ ...form, table: 'Remcost', send: saveForm });
}
