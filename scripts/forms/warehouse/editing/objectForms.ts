import { DO_NOT_CLOSE } from '#core/toolkit/editor/description';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { Cells, Fields } from '#core/toolkit/editor/field';
import { choose } from '#core/view/layers/actionSheet';
import { message } from '#core/view/layers/message';
import type { Columns } from '../records/objectColumns';
import { typedIn } from '../records/objectEdits';
import { findObject } from '../records/objectRequests';
import { containerFields, details, existingContainerFields, measurements } from './objectFields';

type Subject =
  /** Its keys go along with the fields. */
  | { table: 'Code' | 'Remcost'; item: object }
  /** What a new object is about: without a network its form stays open for long, and must outlive the app. */
  | { keptAs: string; item?: object };

type OfficeForm = Subject & {
  title: string;
  scans?: string;
  values: Fields<Cells>;
  /** Answers whether the form has done its work; otherwise it stays open. */
  send(entry: Cells, changed: readonly string[]): Promise<boolean>;
};

/** A form whose entries go straight to the office. */
export async function openForm({ send, item, ...form }: OfficeForm): Promise<void> {
  await dynamicModal.open<Cells>({
    ...form,
    item: { ...item },
    async saveOverride(row, _, changed) {
      return (await send({ ...row, ...typedIn(row, changed) }, changed)) ? undefined : DO_NOT_CLOSE;
    },
  });
}

interface Packing {
  columns: Columns;
  /** The job and what is packed. */
  keptAs: string;
  send(entry: Cells): Promise<boolean>;
}

export const newContainer = ({ columns, keptAs, send }: Packing): Promise<void> =>
  openForm({
    title: 'Add Casing',
    keptAs,
    item: { cdate: '', cdateiso: '' },
    values: [...details(...containerFields(columns)), ...measurements(columns)],
    send,
  });

const existingContainer = ({ columns, keptAs, send }: Packing): Promise<void> =>
  openForm({
    title: 'Pack Into Existing Container',
    keptAs,
    scans: columns.container,
    values: existingContainerFields(columns),
    async send(entry) {
      const params = String(entry[columns.container]);
      const found = await findObject(params, 'Error Packing Into Container. Please Try Again Later.');
      if (found === null) void message.alert('Container %1 not found', { params });
      return !!found?.ccode && send({ ...entry, caseid: found.ccode });
    },
  });

/** Asks for the container to pack into; the entry of one that exists has a `caseid`. */
export async function chooseContainer(packing: Packing): Promise<void> {
  const kind = await choose(['New Container', 'Existing Container']);
  if (kind) await (kind === 'New Container' ? newContainer : existingContainer)(packing);
}
