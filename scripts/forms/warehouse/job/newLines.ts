import type { SyncRequest } from '#core/sync/sync';
import type { DynamicModalField, RowValues } from '#core/toolkit/editor/field';
import { createRowLookup } from '#core/toolkit/editor/fieldLookup';
import { choose } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import { current } from '#session/current';
import { artworkFields, groupAsDetails, measurementFields } from '../editing/objectFields';
import { chooseContainer, openNewContainerForm, openServerForm } from '../editing/objectForms';
import { type ObjectColumns, objectLineColumns } from '../records/objectColumns';
import {
  CASING_FAILED,
  createDiaryEntryParameter,
  requestObjectChange,
  toRequestObject,
  toRequestObjects,
} from '../records/objectRequests';
import { lineFilter, readJobObjectLines, readObjectLines, searchLines, tickedLineIds } from './lines';

/** The columns for a new container. The office expects its size in columns that no existing line has. */
const newContainerColumns: ObjectColumns = {
  ...objectLineColumns,
  Length: 'caselength',
  Width: 'casewidth',
  Height: 'caseheight',
};

/**
 * Has the office create a line of the job, or pack the objects with these `numbers` into a container. The office
 * returns the new lines with its reply. Returns whether that was successful.
 */
function requestNewLine(
  type: SyncRequest['type'],
  values: RowValues,
  successText: string,
  numbers: readonly string[] = [],
): Promise<boolean> {
  const objects = [toRequestObject({ ...values, ...createDiaryEntryParameter() }), ...toRequestObjects(numbers)];
  return requestObjectChange(
    { type, rpidnumber: current.removal.rnumber, objects },
    {
      failure: CASING_FAILED,
      async done() {
        // Clear the search, so that the list shows the new object.
        if (!values.caseid) lineFilter.text = '';
        await searchLines();
        void message.alert(successText, { params: String(values.rcpackshortcut ?? '') });
      },
    },
  );
}

/** Returns the options of the forms in which the user selects or creates a container for these lines. */
const createPacking = (ids: readonly number[]) => ({
  columns: newContainerColumns,
  draftKey: [current.removal.rnumber, ...ids.toSorted()].join(' '),
  async send(values: RowValues) {
    const numbers = (await readObjectLines(ids)).map(({ rcbarcode }) => rcbarcode);
    const successText = values.caseid ? 'Selected Items Packed Into %1' : 'New Container Added';
    return requestNewLine('SetCasing', values, successText, numbers);
  },
});

export const packLines = (ids: readonly number[]): Promise<void> => chooseContainer(createPacking(ids));

/** Returns the works of art of the current job, as codes for a lookup. */
const readArtworks = async () =>
  (await readJobObjectLines())
    .filter(({ rcclientnumber }) => rcclientnumber === 'Artwork')
    .map(({ rcbarcode, rcdesc }) => ({ ctype: 'Object', cnumber: rcbarcode, cdesc: rcdesc }));

/** The work of art to which a new component belongs. The numbers of works of art end with "A". */
const parentField: DynamicModalField = {
  text: 'Part Of',
  value: 'rcparent',
  validate: { req: true, ew: 'A' },
  lookup: createRowLookup(readArtworks, { column: 'cnumber', subline: 'cdesc' }),
};

/** Lets the user add a work of art, a component of one, or a container to the current job. */
export async function addObject(): Promise<void> {
  const kind = await choose(['Artwork', 'Component', 'Container']);
  if (!kind) return;
  if (kind === 'Container') return openNewContainerForm(createPacking(tickedLineIds.keys));
  await openServerForm({
    title: `Add ${kind}`,
    draftKey: `${current.removal.rnumber} ${kind}`,
    values: [
      ...groupAsDetails(kind === 'Component' && parentField, ...artworkFields(objectLineColumns)),
      ...measurementFields(objectLineColumns),
    ],
    send: (values) => requestNewLine(`Add${kind}`, values, 'New Object Created'),
  });
}
