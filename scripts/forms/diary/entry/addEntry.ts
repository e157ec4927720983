import { dynamicModal, type Fields } from '#core/toolkit/editor/dynamicModal';
import { createTemporaryEntryId } from '#database/reading/temporaryEntryIds';
import type { Code, Diary } from '#database/rows';
import { diary } from '#records/diary/diary';
import { current } from '#session/current';
import { entryFields } from './entryFields';

/** Asks for an action and these further fields; `fixed` is stored whatever is entered. Answers whether it was added. */
export async function addEntry(fields: Fields<Diary>, fixed: Partial<Diary>): Promise<boolean> {
  const { action } = entryFields;
  const ddid = createTemporaryEntryId();
  let kind: Partial<Diary> = {};
  // Two branches may have an action of the same name.
  const pick = ({ row: { ccode, ckeyaction, cdesc, cdiary } }: { row: Code }) => {
    kind = { ddtype: ccode, ddkeyaction: ckeyaction, dddiary: cdiary.replace(/[, ]/g, '') };
    return cdesc;
  };
  const added = await dynamicModal.open<Diary>({
    title: 'Add Task',
    table: 'Diary',
    item: { ddcompleted: 'N', ddbranch: current.user.cbranch, ...fixed },
    draftKey: fixed.rpidnumber || 'task',
    values: [{ ...action, lookup: { ...action.lookup, func: pick } }, ...fields],
    preSave: (row) => ({ ...diary.preSave({ ddid, ...row, ...fixed }), ...kind }),
  });
  return !!added;
}
