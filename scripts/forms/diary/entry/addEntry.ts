import { dynamicModal, type Fields } from '#core/toolkit/editor/dynamicModal';
import { createTemporaryDiaryId } from '#database/reading/temporaryDiaryIds';
import type { Code, Diary } from '#database/rows';
import { diary } from '#records/diary/diary';
import { current } from '#session/current';
import { diaryEntryFields } from './entryFields';

/**
 * Opens the form for a new diary entry. The user selects what will be done there, such as "Uplift", and fills in the
 * given fields. `fixedValues` are always saved, whatever the user enters. Returns whether the entry was added.
 */
export async function addDiaryEntry(fields: Fields<Diary>, fixedValues: Partial<Diary>): Promise<boolean> {
  const { action: actionField } = diaryEntryFields;
  const ddid = createTemporaryDiaryId();
  let kind: Partial<Diary> = {};
  // Remember the selected row, because two branches may have actions with the same name but different codes.
  const selectAction = ({ row: { ccode, ckeyaction, cdesc, cdiary } }: { row: Code }) => {
    kind = { ddtype: ccode, ddkeyaction: ckeyaction, dddiary: cdiary.replace(/[, ]/g, '') };
    return cdesc;
  };
  const result = await dynamicModal.open<Diary>({
    title: 'Add Task',
    table: 'Diary',
    item: { ddcompleted: 'N', ddbranch: current.user.cbranch, ...fixedValues },
    draftKey: fixedValues.rpidnumber || 'task',
    values: [{ ...actionField, lookup: { ...actionField.lookup, func: selectAction } }, ...fields],
    preSave: (row) => ({ ...diary.preSave({ ddid, ...row, ...fixedValues }), ...kind }),
  });
  return !!result;
}
