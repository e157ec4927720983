import type { RowValues } from '#core/toolkit/editor/field';
import { location, NO_LOCATION } from '#core/toolkit/lookup/location';
import { message } from '#core/view/dialogs/message';
import type { ReferenceData } from '#database/rows';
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
import { openFormSavedOnServer } from '../editing/objectForms';
import { showNoObjectMessage } from '../editing/packCommands';
import { objectLineColumns } from '../records/objectColumns';
import { addWarehouseValues, saveObjectOfJob } from '../records/objectEdits';
import { type ObjectLine, readObjectByNumber } from '../records/objectRecords';
import {
  createDiaryEntryParameter,
  createMoveRequest,
  KEPT_FOR_NEXT_SYNC,
  lineLocationValues,
  numbersForRequest,
  refreshObject,
  requestObjectChange,
  rowForRequest,
  SEARCH_OR_MOVE_FAILED,
  UNPACK_FAILED,
} from '../records/objectRequests';
import { readJobObjectsById, refreshJobObjects, searchJobObjects, tickedJobObjectIds } from './lines';

/** Matches columns that `joinWarehouseObjects` adds, such as "cdesc". "chid" belongs to the item itself. */
const WAREHOUSE_COLUMN = /^(c(?!hid)|projnolabel|sidemarklabel|sourcelabel|isUnconfirmed)/;

const removeWarehouseColumns = (line: object): RowValues =>
  Object.fromEntries(Object.entries(line).filter(([column]) => !WAREHOUSE_COLUMN.test(column)));

/**
 * The move is stored on this device first, in the job and in the local copy of the warehouse. If the request fails, the
 * next sync of the job sends the move.
 */
export async function moveObjectsOfJob(ids: readonly number[], reload: () => unknown): Promise<void> {
  const selectedLocation = await location.locate();
  if (!selectedLocation) return;
  const objects = await readJobObjectsById(ids);
  if (!objects.length) return void message.alert('No Item Selected');
  const newLocation = selectedLocation.code === NO_LOCATION ? '' : selectedLocation.code;
  const locationValues = lineLocationValues(newLocation);
  await remcost.save(objects.map(({ tableID }) => ({ tableID, ...locationValues })));
  const warehouseRowIds = objects.flatMap((object) => object.code?.record.tableID ?? []);
  await code.save(warehouseRowIds.map((tableID) => ({ tableID, clocation: newLocation })));
  await reload();
  // The server identifies an object of a job by its key (`riid`), not by its number.
  const requestObjects = objects.map((object) =>
    rowForRequest({ ...removeWarehouseColumns(object), ...locationValues, objectnumber: object.riid }),
  );
  // "reminvent" is the server's table for the objects of jobs. A new object isn't in that table yet.
  const serverTable = objects[0]?.riid ? 'reminvent' : undefined;
  await requestObjectChange(createMoveRequest(requestObjects, newLocation, serverTable), {
    failure: SEARCH_OR_MOVE_FAILED,
    remark: KEPT_FOR_NEXT_SYNC,
    onDone() {
      tickedJobObjectIds.clear();
      void message.alert('Object Location Changed');
    },
    onJobSent: reload,
  });
}

export const moveListedObjects = (ids: readonly number[]): Promise<void> => moveObjectsOfJob(ids, refreshJobObjects);

export async function unpackObjectsOfJob(ids: readonly number[]): Promise<void> {
  const numbers = (await readJobObjectsById(ids)).map(({ rcbarcode }) => rcbarcode);
  const [firstObject, ...otherObjects] = numbersForRequest(numbers);
  if (!firstObject) return void message.alert('Unable to unpack object');
  // The request names the current diary entry once, with the first object.
  const objects = [{ ...firstObject, ...createDiaryEntryParameter() }, ...otherObjects];
  await requestObjectChange(
    { type: 'UnPack', rpidnumber: current.removal.rnumber, objects, objecttable: 'reminvent' },
    {
      failure: UNPACK_FAILED,
      async onDone() {
        await searchJobObjects();
        void message.alert('%1 object(s) unpacked', { params: objects.length });
      },
    },
  );
}

const isContainer = ({ rcclientnumber }: ObjectLine): boolean => rcclientnumber === 'Container';

const readWarehouseObject = async (line: ObjectLine): Promise<ReferenceData | undefined> =>
  isContainer(line) ? readObjectByNumber(line.rcbarcode) : line.code?.record;

async function saveEditedObject(values: RowValues, changedColumns: readonly string[]): Promise<boolean> {
  const [line] = await readJobObjectsById([Number(values.tableID)]);
  const object = line && (await readWarehouseObject(line));
  const onConfirmed = () => void message.alert('Object Modified');
  return saveObjectOfJob(line, values, changedColumns, object, onConfirmed).finally(refreshJobObjects);
}

const securityColumns = ['cspecial', 'cdate', ...sealColumns] as const;

/** A job doesn't store the security check of a container, so these values come from the warehouse. */
async function createContainerForm(line: ObjectLine) {
  const warehouseContainer = await readWarehouseObject(line);
  const securityValues = securityColumns.map((column) => [column, warehouseContainer?.[column] ?? '']);
  return {
    title: 'Edit Object Case',
    item: {
      ...addWarehouseValues(line, warehouseContainer),
      ...Object.fromEntries(securityValues),
      cdateiso: warehouseContainer?.cdateISO ?? '',
    },
    values: [
      ...groupAsDetails(
        referenceField(objectLineColumns),
        { value: 'rcpacktype', hidden: true }, // sent to the server with the other values
        ...containerFields(objectLineColumns),
      ),
      ...measurementFields(objectLineColumns),
    ],
  };
}

const createArtworkForm = (line: ObjectLine) => ({
  title: 'Edit Object',
  item: addWarehouseValues(line),
  values: objectLineFields(line),
});

export async function editObjectOfJob(id: number): Promise<void> {
  const [storedLine] = await readJobObjectsById([id]);
  await refreshObject(storedLine?.rcbarcode ?? '', storedLine?.rpidnumber);
  const [line] = await readJobObjectsById([id]);
  if (!line) return void showNoObjectMessage();
  const form = await (isContainer(line) ? createContainerForm(line) : createArtworkForm(line));
  await openFormSavedOnServer({ ...form, table: 'Remcost', send: saveEditedObject });
}
