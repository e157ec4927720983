import { DO_NOT_CLOSE } from '#core/toolkit/editor/description';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { Fields, RowValues } from '#core/toolkit/editor/field';
import { choose } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import type { ObjectColumns } from '../records/objectColumns';
import { typedValues } from '../records/objectEdits';
import { findObjectAtOffice } from '../records/objectRequests';
import { containerFields, existingContainerFields, groupAsDetails, measurementFields } from './objectFields';

type Subject =
  /** Its keys go along with the fields. */
  | { table: 'Code' | 'Remcost'; item: object }
  /** What a new object is about: without a network its form stays open for long, and must outlive the app. */
  | { draftKey: string; item?: object };

type OfficeForm = Subject & {
  title: string;
  scanColumn?: string;
  values: Fields<RowValues>;
  /** Answers whether the form has done its work; otherwise it stays open. */
  send(entry: RowValues, changed: readonly string[]): Promise<boolean>;
};

/** A form whose entries go straight to the office. */
export async function openOfficeForm({ send, item, ...form }: OfficeForm): Promise<void> {
  await dynamicModal.open<RowValues>({
    ...form,
    item: { ...item },
    async saveOverride(row, _, changed) {
      return (await send({ ...row, ...typedValues(row, changed) }, changed)) ? undefined : DO_NOT_CLOSE;
    },
  });
}

interface Packing {
  columns: ObjectColumns;
  /** The job and what is packed. */
  draftKey: string;
  send(entry: RowValues): Promise<boolean>;
}

export const openNewContainerForm = ({ columns, draftKey, send }: Packing): Promise<void> =>
  openOfficeForm({
    title: 'Add Casing',
    draftKey,
    item: { cdate: '', cdateiso: '' },
    values: [...groupAsDetails(...containerFields(columns)), ...measurementFields(columns)],
    send,
  });

const existingContainer = ({ columns, draftKey, send }: Packing): Promise<void> =>
  openOfficeForm({
    title: 'Pack Into Existing Container',
    draftKey,
    scanColumn: columns.container,
    values: existingContainerFields(columns),
    async send(entry) {
      const params = String(entry[columns.container]);
      const found = await findObjectAtOffice(params, 'Error Packing Into Container. Please Try Again Later.');
      if (found === null) void message.alert('Container %1 not found', { params });
      return !!found?.ccode && send({ ...entry, caseid: found.ccode });
    },
  });

/** Asks for the container to pack into; the entry of one that exists has a `caseid`. */
export async function chooseContainer(packing: Packing): Promise<void> {
  const kind = await choose(['New Container', 'Existing Container']);
  if (kind) await (kind === 'New Container' ? openNewContainerForm : existingContainer)(packing);
}
