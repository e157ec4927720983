import { DO_NOT_CLOSE } from '#core/toolkit/editor/description';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { Fields, RowValues } from '#core/toolkit/editor/field';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import type { ObjectColumns } from '../records/objectColumns';
import { pickChangedAndDependentValues } from '../records/objectEdits';
import { findObjectOnServer } from '../records/objectRequests';
import { containerFields, existingContainerFields, groupAsDetails, measurementFields } from './objectFields';

/** What the form is about. */
type FormSubject =
  /** An existing row. Its columns are sent with the fields. */
  | { table: 'Code' | 'Remcost'; item: object }
  /**
   * A new object. The key names it, so that the entries can be restored after a restart of the app. While the device is
   * offline, the form may stay open for a long time.
   */
  | { draftKey: string; item?: object };

type ServerForm = FormSubject & {
  title: string;
  scanColumn?: string;
  values: Fields<RowValues>;
  /** Returns whether the form can be closed. */
  send(values: RowValues, changedColumns: readonly string[]): Promise<boolean>;
};

/**
 * Opens a form whose values are sent to the server at once, instead of being saved on this device. The form closes when
 * the server has stored them.
 */
export async function openFormSavedOnServer({ send, item, ...form }: ServerForm): Promise<void> {
  await dynamicModal.open<RowValues>({
    ...form,
    item: { ...item },
    async saveOverride(row, _, changedColumns) {
      // Adds what depends on the changes, such as a weight in the other unit, which the form doesn't show.
      const values = { ...row, ...pickChangedAndDependentValues(row, changedColumns) };
      return (await send(values, changedColumns)) ? undefined : DO_NOT_CLOSE;
    },
  });
}

interface Packing {
  columns: ObjectColumns;
  /** The job and the objects that are packed. */
  draftKey: string;
  send(values: RowValues): Promise<boolean>;
}

/**
 * Opens the form that creates a container, such as a crate, and packs works of art into it. `columns` says in which
 * columns the values are stored.
 */
export const openNewContainerForm = ({ columns, draftKey, send }: Packing): Promise<void> =>
  openFormSavedOnServer({
    title: 'Add Casing',
    draftKey,
    item: { cdate: '', cdateiso: '' }, // the date of the security check
    values: [...groupAsDetails(...containerFields(columns)), ...measurementFields(columns)],
    send,
  });

/**
 * Opens the form in which the user scans or selects the container for some works of art. Before they are packed, the
 * server has to confirm that the container exists.
 */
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

/**
 * Asks the user for the container in which objects are packed: a new one or an existing one. `packing.send` gets the
 * values of the form. For an existing container, they contain its code as `caseid`.
 */
export async function chooseContainer(packing: Packing): Promise<void> {
  const kind = await showActionSheet(['New Container', 'Existing Container']);
  if (kind) await (kind === 'New Container' ? openNewContainerForm : openExistingContainerForm)(packing);
}
