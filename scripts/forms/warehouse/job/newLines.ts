import type { SyncRequest } from '#core/sync/sync';
import type { DynamicModalField, RowValues } from '#core/toolkit/editor/field';
import { createRowLookup } from '#core/toolkit/editor/fieldLookup';
import { choose } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import { current } from '#session/current';
import { artworkFields, groupAsDetails, measurementFields } from '../editing/objectFields';
import { chooseContainer, openNewContainerForm, openOfficeForm } from '../editing/objectForms';
import { type ObjectColumns, objectLineColumns } from '../records/objectColumns';
import {
  CASING_FAILED,
  currentEntryParam,
  requestObjectChange,
  toRequestObject,
  toRequestObjects,
} from '../records/objectRequests';
import { lineFilter, readJobObjectLines, readObjectLines, searchLines, tickedLineIds } from './lines';

/** The sides of a new container go by names of their own. */
const caseColumns: ObjectColumns = {
  ...objectLineColumns,
  Length: 'caselength',
  Width: 'casewidth',
  Height: 'caseheight',
};

/** The office makes the new lines; they are stored by the time it has answered. */
function send(
  type: SyncRequest['type'],
  entry: RowValues,
  success: string,
  numbers: readonly string[] = [],
): Promise<boolean> {
  const objects = [toRequestObject({ ...entry, ...currentEntryParam() }), ...toRequestObjects(numbers)];
  return requestObjectChange(
    { type, rpidnumber: current.removal.rnumber, objects },
    {
      failure: CASING_FAILED,
      async done() {
        // What has just been made is to be seen, whatever was looked for before.
        if (!entry.caseid) lineFilter.text = '';
        await searchLines();
        void message.alert(success, { params: String(entry.rcpackshortcut ?? '') });
      },
    },
  );
}

const packing = (ids: readonly number[]) => ({
  columns: caseColumns,
  draftKey: [current.removal.rnumber, ...ids.toSorted()].join(' '),
  async send(entry: RowValues) {
    const numbers = (await readObjectLines(ids)).map(({ rcbarcode }) => rcbarcode);
    return send('SetCasing', entry, entry.caseid ? 'Selected Items Packed Into %1' : 'New Container Added', numbers);
  },
});

export const packLines = (ids: readonly number[]): Promise<void> => chooseContainer(packing(ids));

const artworks = async () =>
  (await readJobObjectLines())
    .filter(({ rcclientnumber }) => rcclientnumber === 'Artwork')
    .map(({ rcbarcode, rcdesc }) => ({ ctype: 'Object', cnumber: rcbarcode, cdesc: rcdesc }));

const partOf: DynamicModalField = {
  text: 'Part Of',
  value: 'rcparent',
  validate: { req: true, ew: 'A' },
  lookup: createRowLookup(artworks, { column: 'cnumber', subline: 'cdesc' }),
};

export async function addObject(): Promise<void> {
  const kind = await choose(['Artwork', 'Component', 'Container']);
  if (!kind) return;
  if (kind === 'Container') return openNewContainerForm(packing(tickedLineIds.keys));
  await openOfficeForm({
    title: `Add ${kind}`,
    draftKey: `${current.removal.rnumber} ${kind}`,
    values: [
      ...groupAsDetails(kind === 'Component' && partOf, ...artworkFields(objectLineColumns)),
      ...measurementFields(objectLineColumns),
    ],
    send: (entry) => send(`Add${kind}`, entry, 'New Object Created'),
  });
}
