import type { DiaryEntry, StoredEvent, StoredMessage } from '#database/rows';
import { listContains } from '#records/diary/assigned';
import { type DiaryPair, diary } from '#records/diary/diary';
import { chat } from '#records/messages/chat';
import { event } from '#records/messages/event';
import { current } from '#session/current';

/** The maximum number of rows in a tile, except in today's schedule. */
const MAX_ROWS = 5;

/** A diary entry with its job, as a row of the home page. The row has the ID of the diary entry. */
export type HomeEntry = DiaryPair & { tableID: number };

/**
 * Whether a diary entry belongs to the user: an appointment that is assigned to them, or work for which they are in the
 * crew. The company has a diary for appointments ("A"), one for operations ("O"), and one for the warehouse ("W").
 */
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

/** Reads the user's diary entries of today, with their jobs. With "Y", only reads tasks. */
async function readToday(isTask?: 'Y'): Promise<HomeEntry[]> {
  const entriesWithJobs = await diary.getRemovals({ ...diary.wrapper('today'), isTask });
  const ownEntries = entriesWithJobs.filter(({ diary: entry }) => isOwnDiaryEntry(entry));
  return ownEntries.map((row) => ({ ...row, tableID: row.diary.tableID }));
}

/** Reads the rows for the tiles of the home page, such as "My Inbox". */
export const homeRows = {
  /** All appointments and tasks of today, sorted by time. */
  readSchedule: () => readToday(),

  /**
   * Reads the user's newest tasks of today ("Y" selects tasks). The number is limited after reading, because most of
   * today's tasks may belong to others.
   */
  readTasks: async () => (await readToday('Y')).sort((a, b) => b.tableID - a.tableID).slice(0, MAX_ROWS),

  readInbox: (): Promise<StoredMessage[]> => chat.get({ ...chat.wrapper(), folder: 'inbox', getLast: MAX_ROWS }),
  readNews: (): Promise<DiaryEntry[]> => diary.get({ type: 'News', getLast: MAX_ROWS }),
  readEvents: (): Promise<StoredEvent[]> => event.get({ ...event.wrapper(false, MAX_ROWS), level: 'High' }),
};
