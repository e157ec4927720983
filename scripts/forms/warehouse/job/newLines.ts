import type { SyncRequest } from '#core/sync/sync';
import type { DynamicModalField, RowValues } from '#core/toolkit/editor/field';
import { createRowLookup } from '#core/toolkit/editor/fieldLookup';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import { current } from '#session/current';
import { artworkFields, groupAsDetails, measurementFields } from '../editing/objectFields';
import { chooseContainer, openFormSavedOnServer, openNewContainerForm } from '../editing/objectForms';
import { type ObjectColumns, objectLineColumns } from '../records/objectColumns';
import {
  ADD_OR_PACK_FAILED,
  createDiaryEntryParameter,
  numbersForRequest,
  requestObjectChange,
  rowForRequest,
} from '../records/objectRequests';
import { findJobObjects, objectSearch, readJobObjectsById, searchJobObjects, tickedJobObjectIds } from './lines';

/** The columns for a new container. The server expects its size in columns that no existing item has. */
const newContainerColumns: ObjectColumns = {
  ...objectLineColumns,
  Length: 'caselength',
  Width: 'casewidth',
  Height: 'caseheight',
};

/**
 * Has the server add a work of art to the current job, or pack the objects with these `packedNumbers` into a container.
 * `values` describe the new work or the container, as the user has entered them. Returns whether the server has done
 * it. Its reply contains the new items.
 */
function addOrPackOnServer(
  type: SyncRequest['type'],
  values: RowValues,
  successText: string,
  packedNumbers: readonly string[] = [],
): Promise<boolean> {
  const objects = [rowForRequest({ ...values, ...createDiaryEntryParameter() }), ...numbersForRequest(packedNumbers)];
  const { caseid: existingContainer, rcpackshortcut: containerNumber } = values;
  return requestObjectChange(
    { type, rpidnumber: current.removal.rnumber, objects },
    {
      failure: ADD_OR_PACK_FAILED,
      async onDone() {
        // Clear the search, so that the list shows the new object.
        if (!existingContainer) objectSearch.text = '';
        await searchJobObjects();
        void message.alert(successText, { params: String(containerNumber ?? '') });
      },
    },
  );
}

/**
 * Returns the options for the forms in which the user selects or creates a container for objects of the job. `ids` are
 * the row IDs of the objects. The form returns `caseid` if the user has selected an existing container.
 */
const createContainerFormOptions = (ids: readonly number[]) => ({
  columns: newContainerColumns,
  draftKey: [current.removal.rnumber, ...ids.toSorted()].join(' '),
  async send(values: RowValues) {
    const numbers = (await readJobObjectsById(ids)).map(({ rcbarcode }) => rcbarcode);
    const successText = values.caseid ? 'Selected Items Packed Into %1' : 'New Container Added';
    return addOrPackOnServer('SetCasing', values, successText, numbers);
  },
});

export const packObjectsOfJob = (ids: readonly number[]): Promise<void> =>
  chooseContainer(createContainerFormOptions(ids));

/**
 * Returns the works of art of the current job, for a list from which the user selects one. In spite of its name, the
 * column `rcclientnumber` has the kind of an object, such as "Artwork" or "Container".
 */
const readArtworks = async () =>
  (await findJobObjects())
    .filter(({ rcclientnumber: objectKind }) => objectKind === 'Artwork')
    .map(({ rcbarcode: number, rcdesc: title }) => ({ ctype: 'Object', cnumber: number, cdesc: title }));

/** The field in which the user selects the work of art to which a new component belongs. */
const parentField: DynamicModalField = {
  text: 'Part Of',
  value: 'rcparent',
  // The field is required (`req`). The entered number must end with "A" (`ew`), as all numbers of works of art do.
  validate: { req: true, ew: 'A' },
  lookup: createRowLookup(readArtworks, { column: 'cnumber', subline: 'cdesc' }),
};

/**
 * Adds a work of art, a component of a work, or a container to the current job. The user chooses which one, and
 * describes it in a form. A container is packed with the ticked objects at once.
 */
export async function addObjectToJob(): Promise<void> {
  const kind = await showActionSheet(['Artwork', 'Component', 'Container']);
  if (!kind) return;
  if (kind === 'Container') return openNewContainerForm(createContainerFormOptions(tickedJobObjectIds.keys));
  await openFormSavedOnServer({
    title: `Add ${kind}`,
    draftKey: `${current.removal.rnumber} ${kind}`,
    values: [
      ...groupAsDetails(kind === 'Component' && parentField, ...artworkFields(objectLineColumns)),
      ...measurementFields(objectLineColumns),
    ],
    send: (values) => addOrPackOnServer(`Add${kind}`, values, 'New Object Created'),
  });
}
