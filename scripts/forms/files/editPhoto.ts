import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { DynamicModalField } from '#core/toolkit/editor/field';
import { applyOfficeLayout } from '#core/toolkit/editor/officeLayout';
import type { StoredFile } from '#database/rows';
import { changeFile } from '#records/files/changeFile';
import { type FileSummary, file } from '#records/files/file';
import { clearSignedAnswer } from '#records/reviews/answerFiles';

const fields: DynamicModalField<StoredFile>[] = [
  { text: 'Description', value: 'fidesc', type: 'text' },
  { text: 'Date', value: 'fidate', type: 'date' },
  { text: 'Time', value: 'fitime', type: 'time' },
  { text: 'Details', value: 'fidetails', type: 'text' },
];

export async function editPhoto({ tableID }: FileSummary): Promise<void> {
  const [photo] = await file.getDetails({ tid: tableID });
  if (!photo) return;
  const { fidesc: description, firef: ownerName, fitype: type } = photo;
  const result = await dynamicModal.open<StoredFile>({
    title: 'Edit Item',
    table: 'File',
    item: photo,
    values: applyOfficeLayout('ImagesEditTemplate', fields, { table: 'File' }),
    buttons: { del: description || ownerName || type },
    async saveOverride(row, _item, changedColumns) {
      // If the date has changed, `changedColumns` only lists `fidate`, but `fidateiso` has to be saved as well.
      const isChanged = (column: string) => changedColumns.some((name) => column.startsWith(name));
      const changedValues = Object.entries(row).filter(([column]) => isChanged(column));
      if (changedValues.length) await changeFile(photo, Object.fromEntries(changedValues));
    },
  });
  if (result?.status === 'deleted') await clearSignedAnswer(photo);
}
