import { type DynamicModalField, dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { Command } from '#core/view/controls/commands';
import type { Diary } from '#database/rows';
import { correctCrew, correctedAction, crewTimesFrom } from '#forms/timesheet/corrections';
import { setCurrentDiary } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { putOff, unlessMoved } from '#records/diary/movedVisits';
import { followSurvey } from '#records/diary/surveyDate';
import { isYes } from '#session/codes';
import { current } from '#session/current';
import { reopened } from '../daily/reopened';
import { entryFields } from './entryFields';

const { date, times, people, completed, needs, comments, details, job } = entryFields;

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
      { ...date, validate: { req: !!entry.dddateiso } },
      ...times,
      ...people,
      completed,
      { text: 'Diary', value: 'dddiary', lookup: { filter: 'Diary', column: 'ccode', line: 'ccode', append: true } },
      ...needs,
      { text: 'From', value: 'ddfrom', type: 'area', desc: 'From' },
      { text: 'To', value: 'ddto', type: 'area', desc: 'To' },
      comments,
      { ...details, ...own.details },
      { ...job, ...own.job },
    ],
    // A new action says in which diaries an entry stands, unless the user has just said so himself.
    async preSave(row, item, changed) {
      const { dddiary } = row;
      const now = (await stored()) ?? entry;
      const times = (['ddtime', 'ddhoursact'] as const).filter((column) => changed.includes(column));
      const entered = Object.fromEntries(times.map((column) => [column, row[column]]));
      const corrected = { ...row, ...(times.length && correctedAction(now, entered)) };
      const filled = changed.includes('dddesc') ? diary.preSave(corrected) : corrected;
      const own = changed.includes('dddiary') && { dddiary: dddiary?.replace(/[, ]/g, '') };
      return unlessMoved({ ...filled, ...own, ...putOff(now, row, changed) }, item, now, changed);
    },
    // The hours that somebody enters for the visit are those of who has none yet.
    following: async (row, changed) => ({
      Remcost: changed.includes('ddhoursact') ? await crewTimesFrom({ ...entry, ...row }) : [],
    }),
  });
  if (saved?.changed.includes('ddcompleted')) reopened.note(tableID, saved.row.ddcompleted !== 'Y');
  if (saved && current.diary.tableID === tableID) await setCurrentDiary(tableID);
  if (!saved) return false;
  const [before, after] = [
    { ...entry, ...saved.before },
    { ...entry, ...saved.row },
  ];
  await correctCrew(before, after);
  await followSurvey(before, after);
  return true;
}

export const editCommand = (run: () => unknown, hasEntry: () => boolean): Command => ({
  text: 'Edit',
  icon: 'edit',
  shown: () => hasEntry() && isYes('JobDiaryEditable'),
  run,
});
