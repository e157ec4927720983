import { choose } from '#core/view/dialogs/actionSheet';
import type { Diary } from '#database/rows';
import { diary } from '#records/diary/diary';
import { current, setDiary } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';
import { hasStartedToday, readDayTasks } from './workflow/dayTasks';

/** Who has come through the list of jobs has named no visit yet. Answers false where he doesn't say which of today's. */
export async function chooseDiaryEntry(rp = current.removal.rnumber): Promise<boolean> {
  if (current.diary.ddid || !rp) return true;
  const day = dates.workDay();
  const visits = await diary.get({ rp, diary: 'O', dateField: 'dddateiso', start: day, end: day });
  const textOf = ({ ddtime, dddesc }: Diary) => joinWithDashes(measures.displayTime(ddtime), translate(dddesc));
  const choices = visits.map((entry) => ({ entry, text: textOf(entry) }));
  const chosen = choices.length > 1 ? await choose(choices, 'Which visit is it about?') : choices[0];
  if (chosen) setDiary([chosen.entry]);
  return !!chosen || !choices.length;
}

/** For which the job's menu was last shown. On another day it is another visit: the office has moved it. */
let lastVisit = { tableID: 0, dddateiso: '' };

const isLast = ({ tableID, dddateiso }: Diary) => tableID === lastVisit.tableID && dddateiso === lastVisit.dddateiso;

/** What somebody was at who has only looked this entry up, or none. */
async function visitBefore(entry: Diary): Promise<Diary | undefined> {
  const today = dates.workDay();
  if (!entry.rpidnumber || (entry.dddiary && entry.dddateiso <= today)) return undefined;
  const tasks = await readDayTasks();
  if (hasStartedToday(entry, tasks)) return undefined;
  const open = await diary.get({ rp: entry.rpidnumber, completedNot: 'Y' });
  const begun = open.filter((visit) => visit.dddiary && hasStartedToday(visit, tasks));
  return begun.find(isLast) ?? begun.findLast(({ dddateiso }) => dddateiso === today);
}

/**
 * Who has only looked up another entry of his job, a later day's or a payment, goes on with the visit that he has begun today and not
 * ended. Any other entry was opened to work there.
 */
export async function resumeDiaryEntry(): Promise<void> {
  const entry = current.diary;
  const before = await visitBefore(entry);
  if (before && current.diary === entry) setDiary([before]);
  if (current.diary.dddiary) lastVisit = current.diary;
}
