import type { DiaryEntry, StoredEvent, StoredMessage } from '#database/rows';
import { listContains } from '#records/diary/assigned';
import { type DiaryPair, diary } from '#records/diary/diary';
import { chat } from '#records/messages/chat';
import { event } from '#records/messages/event';
import { current } from '#session/current';

/** In each tile except today's schedule. */
const MAX_ROWS = 5;

/** The row has the ID of the diary entry. */
export type HomeEntry = DiaryPair & { tableID: number };

export function isOwnDiaryEntry(entry: DiaryEntry): boolean {
  const { ddisappt: appointmentFlag, dddiary: diaries, ddassigned: assignees, ddlabact: crew } = entry;
  const { ccode: userCode, cdiaryname: nameInDiary } = current.user;
  const isInDiary = (letter: string) => diaries.toUpperCase().includes(letter);
  const isAppointment = appointmentFlag.toUpperCase() === 'Y' || isInDiary('A');
  if (isAppointment && listContains(assignees, userCode)) return true;
  const isCrewWork = isInDiary('O') || isInDiary('W');
  // The crew can also contain the user's name in place of their code. The name counts in every diary.
  return (isCrewWork && listContains(crew, userCode)) || listContains(crew, nameInDiary);
}

async function readToday(isTask?: 'Y'): Promise<HomeEntry[]> {
  const entriesWithJobs = await diary.getRemovals({ ...diary.wrapper('today'), isTask });
  const ownEntries = entriesWithJobs.filter(({ diary: entry }) => isOwnDiaryEntry(entry));
  return ownEntries.map((row) => ({ ...row, tableID: row.diary.tableID }));
}

export const homeRows = {
  readSchedule: () => readToday(),

  /** The number is limited after reading, because most of today's tasks may belong to others. */
  readTasks: async () => (await readToday('Y')).sort((a, b) => b.tableID - a.tableID).slice(0, MAX_ROWS),

  readInbox: (): Promise<StoredMessage[]> => chat.get({ ...chat.wrapper(), folder: 'inbox', getLast: MAX_ROWS }),
  readNews: (): Promise<DiaryEntry[]> => diary.get({ type: 'News', getLast: MAX_ROWS }),
  readEvents: (): Promise<StoredEvent[]> => event.get({ ...event.wrapper(false, MAX_ROWS), level: 'High' }),
};
