import { choose } from '#core/view/layers/actionSheet';
import type { Diary } from '#database/rows';
import { diary } from '#records/diary/diary';
import { current, setDiary } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { dashed } from '#values/text/strings';

/** Who has come through the list of jobs has named no visit yet. Answers false where he doesn't say which of today's. */
export async function chooseVisit(rp = current.removal.rnumber): Promise<boolean> {
  if (current.diary.ddid || !rp) return true;
  const day = dates.workDay();
  const visits = await diary.get({ rp, diary: 'O', dateField: 'dddateiso', start: day, end: day });
  const textOf = ({ ddtime, dddesc }: Diary) => dashed(measures.clock(ddtime), translate(dddesc));
  const choices = visits.map((entry) => ({ entry, text: textOf(entry) }));
  const chosen = choices.length > 1 ? await choose(choices, 'Which visit is it about?') : choices[0];
  if (chosen) setDiary([chosen.entry]);
  return !!chosen || !choices.length;
}
