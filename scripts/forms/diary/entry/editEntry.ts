import { type DynamicModalField, dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { Command } from '#core/view/controls/commands';
import type { Diary } from '#database/rows';
import { setCurrentDiary } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { removeOutdatedColumns } from '#records/diary/movedEntries';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { reopenedEntries } from '../daily/reopenedEntries';
import { entryFields } from './entryFields';

const { date, times, assignment, completed, estimates, comments, details, job } = entryFields;

/** What a screen has otherwise in the last two fields. */
type Differences = Partial<Record<'details' | 'job', DynamicModalField<Diary>>>;

/** Answers whether the entry was saved. */
export async function editEntry({ tableID }: Diary, own: Differences): Promise<boolean> {
  const stored = async () => (await diary.getByTid(tableID))[0];
  const entry = await stored();
  if (!entry) return false;
  const saved = await dynamicModal.open<Diary>({
    title: 'Edit Item',
    table: 'Diary',
    item: entry,
    values: [
      { text: 'Description', value: 'dddesc', group: 'Details' },
      date,
      ...times,
      ...assignment,
      completed,
      { text: 'Diary', value: 'dddiary', lookup: { filter: 'Diary', column: 'ccode', line: 'ccode', append: true } },
      ...estimates,
      { text: 'From', value: 'ddfrom', type: 'area', desc: 'From' },
      { text: 'To', value: 'ddto', type: 'area', desc: 'To' },
      comments,
      { ...details, ...own.details },
      { ...job, ...own.job },
    ],
    // A new action says in which diaries an entry stands, unless the user has just said so himself.
    async preSave(row, item, changed) {
      const now = (await stored()) ?? entry;
      const filled = changed.includes('dddesc') ? diary.preSave(row) : row;
      const own = changed.includes('dddiary') && { dddiary: row.dddiary?.replace(/[, ]/g, '') };
      return removeOutdatedColumns({ ...filled, ...own }, item, now, changed);
    },
  });
  if (saved?.changedColumns.includes('ddcompleted')) reopenedEntries.update(tableID, saved.row.ddcompleted !== 'Y');
  if (saved && current.diary.tableID === tableID) await setCurrentDiary(tableID);
  return !!saved;
}

export const editCommand = (run: () => unknown, hasEntry: () => boolean): Command => ({
  text: 'Edit',
  icon: 'edit',
  visible: () => hasEntry() && isSettingOn('JobDiaryEditable'),
  run,
});
