import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { DynamicModalField } from '#core/toolkit/editor/field';
import { applyOfficeLayout } from '#core/toolkit/editor/officeLayout';
import type { File } from '#database/rows';
import { changeFile } from '#records/files/changeFile';
import { type FileSummary, file } from '#records/files/file';
import { clearSignedAnswer } from '#records/reviews/answerFiles';

const fields: DynamicModalField<File>[] = [
  { text: 'Description', value: 'fidesc', type: 'text' },
  { text: 'Date', value: 'fidate', type: 'date' },
  { text: 'Time', value: 'fitime', type: 'time' },
  { text: 'Details', value: 'fidetails', type: 'text' },
];

export async function editPhoto({ tableID }: FileSummary): Promise<void> {
  const [item] = await file.getDetails({ tid: tableID });
  if (!item) return;
  const outcome = await dynamicModal.open<File>({
    title: 'Edit Item',
    table: 'File',
    item,
    values: applyOfficeLayout('ImagesEditTemplate', fields, { table: 'File' }),
    buttons: { del: item.fidesc || item.firef || item.fitype },
    async saveOverride(row, _item, changed) {
      // A date has two columns.
      const cells = Object.entries(row).filter(([column]) => changed.some((name) => column.startsWith(name)));
      if (cells.length) await changeFile(item, Object.fromEntries(cells));
    },
  });
  if (outcome?.status === 'deleted') await clearSignedAnswer(item);
}
