import { DO_NOT_CLOSE } from '#core/toolkit/editor/description';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { Fields, RowValues } from '#core/toolkit/editor/field';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import type { ObjectColumns } from '../records/objectColumns';
import { pickChangedAndDependentValues } from '../records/objectEdits';
import { findObjectOnServer } from '../records/objectRequests';
import { containerFields, existingContainerFields, groupAsDetails, measurementFields } from './objectFields';

type FormSubject =
  /** An existing row. Its columns are sent with the fields. */
  | { table: 'Code' | 'Remcost'; item: object }
  /** A new object. Its form may stay open for a long time while the device is offline, so it needs a draft. */
  | { draftKey: string; item?: object };

type ServerForm = FormSubject & {
  title: string;
  scanColumn?: string;
  values: Fields<RowValues>;
  /** Returns whether the form can be closed. */
  send(values: RowValues, changedColumns: readonly string[]): Promise<boolean>;
};

export async function openFormSavedOnServer({ send, item, ...form }: ServerForm): Promise<void> {
  await dynamicModal.open<RowValues>({
    ...form,
    item: { ...item },
    async saveOverride(row, _, changedColumns) {
      const values = { ...row, ...pickChangedAndDependentValues(row, changedColumns) };
      return (await send(values, changedColumns)) ? undefined : DO_NOT_CLOSE;
    },
  });
}

interface Packing {
  columns: ObjectColumns;
  /** Names the objects that are packed, and their job if they are on one. */
  draftKey: string;
  /** For an existing container, the values contain its code as `caseid`. */
  send(values: RowValues): Promise<boolean>;
}

export const openNewContainerForm = ({ columns, draftKey, send }: Packing): Promise<void> =>
  openFormSavedOnServer({
    title: 'Add Casing',
    draftKey,
    item: { cdate: '', cdateiso: '' }, // the date of the security check
    values: [...groupAsDetails(...containerFields(columns)), ...measurementFields(columns)],
    send,
  });

const openExistingContainerForm = ({ columns, draftKey, send }: Packing): Promise<void> =>
  openFormSavedOnServer({
    title: 'Pack Into Existing Container',
    draftKey,
    scanColumn: columns.container,
    values: existingContainerFields(columns),
    async send(values) {
      const containerNumber = String(values[columns.container]);
      const container = await findObjectOnServer(
        containerNumber,
        'Error Packing Into Container. Please Try Again Later.',
      );
      if (container === null) void message.alert('Container %1 not found', { params: containerNumber });
      // The form stays open. The user has already read why.
      if (!container?.ccode) return false;
      return send({ ...values, caseid: container.ccode });
    },
  });

export async function chooseContainer(packing: Packing): Promise<void> {
  const kind = await showActionSheet(['New Container', 'Existing Container']);
  if (kind) await (kind === 'New Container' ? openNewContainerForm : openExistingContainerForm)(packing);
}
