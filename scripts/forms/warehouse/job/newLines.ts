import type { SyncRequest } from '#core/sync/sync';
import type { Cells, DynamicModalField } from '#core/toolkit/editor/field';
import { lookupOver } from '#core/toolkit/editor/fieldLookup';
import { choose } from '#core/view/layers/actionSheet';
import { message } from '#core/view/layers/message';
import { current } from '#session/current';
import { artworkFields, details, measurements } from '../editing/objectFields';
import { chooseContainer, newContainer, openForm } from '../editing/objectForms';
import { type Columns, lineColumns } from '../records/objectColumns';
import { byNumbers, CASING_FAILED, change, currentDiary, entryOf } from '../records/objectRequests';
import { filter, get, jobLines, readLines, ticks } from './lines';

/** The sides of a new container go by names of their own. */
const caseColumns: Columns = { ...lineColumns, Length: 'caselength', Width: 'casewidth', Height: 'caseheight' };

/** The office makes the new lines; they are stored by the time it has answered. */
function send(
  type: SyncRequest['type'],
  entry: Cells,
  success: string,
  numbers: readonly string[] = [],
): Promise<boolean> {
  const objects = [entryOf({ ...entry, ...currentDiary() }), ...byNumbers(numbers)];
  return change(
    { type, rpidnumber: current.removal.rnumber, objects },
    {
      failure: CASING_FAILED,
      async done() {
        // What has just been made is to be seen, whatever was looked for before.
        if (!entry.caseid) filter.text = '';
        await get();
        void message.alert(success, { params: String(entry.rcpackshortcut ?? '') });
      },
    },
  );
}

const packing = (ids: readonly number[]) => ({
  columns: caseColumns,
  keptAs: [current.removal.rnumber, ...ids.toSorted()].join(' '),
  async send(entry: Cells) {
    const numbers = (await readLines(ids)).map(({ rcbarcode }) => rcbarcode);
    return send('SetCasing', entry, entry.caseid ? 'Selected Items Packed Into %1' : 'New Container Added', numbers);
  },
});

export const pack = (ids: readonly number[]): Promise<void> => chooseContainer(packing(ids));

const artworks = async () =>
  (await jobLines())
    .filter(({ rcclientnumber }) => rcclientnumber === 'Artwork')
    .map(({ rcbarcode, rcdesc }) => ({ ctype: 'Object', cnumber: rcbarcode, cdesc: rcdesc }));

const partOf: DynamicModalField = {
  text: 'Part Of',
  value: 'rcparent',
  validate: { req: true, ew: 'A' },
  lookup: lookupOver(artworks, { column: 'cnumber', subline: 'cdesc' }),
};

export async function add(): Promise<void> {
  const kind = await choose(['Artwork', 'Component', 'Container']);
  if (!kind) return;
  if (kind === 'Container') return newContainer(packing(ticks.all));
  await openForm({
    title: `Add ${kind}`,
    keptAs: `${current.removal.rnumber} ${kind}`,
    values: [...details(kind === 'Component' && partOf, ...artworkFields(lineColumns)), ...measurements(lineColumns)],
    send: (entry) => send(`Add${kind}`, entry, 'New Object Created'),
  });
}
