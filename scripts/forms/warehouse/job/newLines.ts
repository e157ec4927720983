/*
 * Adds works of art, components and containers to the current job, and packs its objects into new
 * or existing containers. Each path opens a form with a draft, whose values go to the server
 * through `addOrPackOnServer`. That function's result decides whether the form closes, and its
 * success handler renews the list.
 */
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

/** The server expects the size of a new container in columns that no existing item has. */
const newContainerColumns: ObjectColumns = {
  ...objectLineColumns,
  Length: 'caselength',
  Width: 'casewidth',
  Height: 'caseheight',
};

/** Doesn't store the new items, because the sync stores those in the server's reply. */
function addOrPackOnServer(
  type: SyncRequest['type'],
  values: RowValues,
  successText: string,
  packedNumbers: readonly string[] = [],
): Promise<boolean> {
  // The new object or the container comes first, with the diary entry, and the packed objects
  // follow by number.
  const objects = [rowForRequest({ ...values, ...createDiaryEntryParameter() }), ...numbersForRequest(packedNumbers)];
  // `caseid` is filled in just by the form for an existing container, so here it tells the two
  // cases apart.
  const { caseid: existingContainer, rcpackshortcut: containerNumber } = values;
  return requestObjectChange(
    { type, rpidnumber: current.removal.rnumber, objects },
    {
      failure: ADD_OR_PACK_FAILED,
      async onDone() {
        // Clear the search, so that the list shows the new object.
        if (!existingContainer) objectSearch.text = '';
        // Awaited first, so that the message appears over the renewed list.
        await searchJobObjects();
        void message.alert(successText, { params: String(containerNumber ?? '') });
      },
    },
  );
}

/**
 * The IDs are sorted for the draft key, so the order of ticking doesn't matter: 7 and 12 in job
 * "R1" give "R1 12 7" either way, as `toSorted` compares them as text.
 */
const createContainerFormOptions = (ids: readonly number[]) => ({
  columns: newContainerColumns,
  draftKey: [current.removal.rnumber, ...ids.toSorted()].join(' '),
  async send(values: RowValues) {
    // Read when sending, because the form may have been open for long. Objects that are gone by
    // then are left out.
    const numbers = (await readJobObjectsById(ids)).map(({ rcbarcode }) => rcbarcode);
    const successText = values.caseid ? 'Selected Items Packed Into %1' : 'New Container Added';
    return addOrPackOnServer('SetCasing', values, successText, numbers);
  },
});

export const packObjectsOfJob = (ids: readonly number[]): Promise<void> =>
  chooseContainer(createContainerFormOptions(ids));

/**
 * Searches the whole job, whatever the list shows, and renames the columns to those the lookup
 * reads.
 */
const readArtworks = async () =>
  (await findJobObjects())
    .filter(({ rcclientnumber: objectKind }) => objectKind === 'Artwork')
    .map(({ rcbarcode: number, rcdesc: title }) => ({ ctype: 'Object', cnumber: number, cdesc: title }));

const parentField: DynamicModalField = {
  text: 'Part Of',
  value: 'rcparent',
  // All numbers of works of art end with "A".
  validate: { req: true, ew: 'A' },
  lookup: createRowLookup(readArtworks, { column: 'cnumber', subline: 'cdesc' }),
};

/** A new container is packed with the ticked objects at once. */
export async function addObjectToJob(): Promise<void> {
  // These labels are also values: "Component" becomes part of the title, the draft key and the
  // request type "AddComponent". Changing a label therefore changes what the server receives.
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
