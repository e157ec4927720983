import { type DynamicModalField, dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { Command } from '#core/view/controls/commands';
import type { DiaryEntry } from '#database/rows';
import { setCurrentDiary } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { removeOutdatedColumns } from '#records/diary/movedEntries';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { reopenedDiaryEntries } from '../daily/reopenedEntries';
import { diaryEntryFields } from './entryFields';

type FieldOverrides = Partial<Record<'details' | 'job', DynamicModalField<DiaryEntry>>>;

export async function editDiaryEntry({ tableID }: DiaryEntry, fieldOverrides: FieldOverrides): Promise<boolean> {
  const readStoredEntry = async () => (await diary.getByTid(tableID))[0];
  const entry = await readStoredEntry();
  if (!entry) return false;
  const result = await dynamicModal.open<DiaryEntry>({
    title: 'Edit Item',
    table: 'Diary',
    item: entry,
    values: [
      { text: 'Description', value: 'dddesc', group: 'Details' },
      diaryEntryFields.dateField,
      ...diaryEntryFields.timeFields,
      ...diaryEntryFields.assignmentFields,
      diaryEntryFields.completedField,
      { text: 'Diary', value: 'dddiary', lookup: { filter: 'Diary', column: 'ccode', line: 'ccode', append: true } },
      ...diaryEntryFields.estimateFields,
      { text: 'From', value: 'ddfrom', type: 'area', desc: 'From' },
      { text: 'To', value: 'ddto', type: 'area', desc: 'To' },
      diaryEntryFields.commentsField,
      { ...diaryEntryFields.detailsField, ...fieldOverrides.details },
      { ...diaryEntryFields.jobField, ...fieldOverrides.job },
    ],
    async preSave(row, openedItem, changedColumns) {
      const storedEntry = (await readStoredEntry()) ?? entry;
      const hasNewDescription = changedColumns.includes('dddesc');
      const hasNewDiaries = changedColumns.includes('dddiary');
      // A new description, such as "Uplift", also changes the type of the entry and the diaries in which it is listed.
      const rowWithType = hasNewDescription ? diary.preSave(row) : row;
      // If the user has selected the diaries, their selection takes precedence. "O, F" is stored as "OF".
      const selectedDiaries = hasNewDiaries && { dddiary: row.dddiary?.replace(/[, ]/g, '') };
      return removeOutdatedColumns({ ...rowWithType, ...selectedDiaries }, openedItem, storedEntry, changedColumns);
    },
  });
  if (!result) return false;
  const { changedColumns, row: savedEntry } = result;
  const isReopened = savedEntry.ddcompleted !== 'Y';
  if (changedColumns.includes('ddcompleted')) reopenedDiaryEntries.setReopened(tableID, isReopened);
  const isCurrentEntry = current.diary.tableID === tableID;
  if (isCurrentEntry) await setCurrentDiary(tableID);
  return true;
}

export const editCommand = (run: () => unknown, hasEntry: () => boolean): Command => ({
  text: 'Edit',
  icon: 'edit',
  visible: () => hasEntry() && isSettingOn('JobDiaryEditable'),
  run,
});
