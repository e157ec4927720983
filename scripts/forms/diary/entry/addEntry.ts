import { dynamicModal, type Fields } from '#core/toolkit/editor/dynamicModal';
import { createTemporaryDiaryId } from '#database/reading/temporaryDiaryIds';
import type { DiaryEntry, ReferenceData } from '#database/rows';
import { diary } from '#records/diary/diary';
import { current } from '#session/current';
import { diaryEntryFields } from './entryFields';

/** `fixedValues` are saved in any case, whatever the user enters. */
export async function addDiaryEntry(fields: Fields<DiaryEntry>, fixedValues: Partial<DiaryEntry>): Promise<boolean> {
  const { actionField } = diaryEntryFields;
  const temporaryId = createTemporaryDiaryId();
  let actionValues: Partial<DiaryEntry> = {};
  // Keep the values of the chosen action, because two branches may have actions with the same name and other codes.
  const selectAction = ({ row: action }: { row: ReferenceData }) => {
    const { ccode: type, ckeyaction: kind, cdesc: name, cdiary: diaries } = action;
    actionValues = { ddtype: type, ddkeyaction: kind, dddiary: diaries.replace(/[, ]/g, '') };
    return name;
  };
  const result = await dynamicModal.open<DiaryEntry>({
    title: 'Add Task',
    table: 'Diary',
    item: { ddcompleted: 'N', ddbranch: current.user.cbranch, ...fixedValues },
    draftKey: fixedValues.rpidnumber || 'task',
    values: [{ ...actionField, lookup: { ...actionField.lookup, func: selectAction } }, ...fields],
    preSave: (row) => ({ ...diary.preSave({ ddid: temporaryId, ...row, ...fixedValues }), ...actionValues }),
  });
  return !!result;
}
