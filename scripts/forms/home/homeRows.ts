import type { Chat, Diary, Event } from '#database/rows';
import { hasName } from '#records/diary/assigned';
import { type DiaryPair, diary } from '#records/diary/diary';
import { chat } from '#records/messages/chat';
import { event } from '#records/messages/event';
import { current } from '#session/current';

/** The maximum number of rows in a tile, except in today's schedule. */
const MAX_ROWS = 5;

/** A diary entry with its job. The list recognises it by the row ID of the entry. */
export type HomeEntry = DiaryPair & { tableID: number };

/**
 * Whether a diary entry belongs to the user: an appointment that is assigned to them, or work whose crew contains them.
 * The letters in `dddiary` say in which diaries the entry is: "A" for appointments, "O" for operations, and "W" for the
 * warehouse.
 */
export function isOwnDiaryEntry({ ddisappt, dddiary: diaries, ddassigned: assignees, ddlabact: crew }: Diary): boolean {
  const { ccode, cdiaryname } = current.user;
  const isInDiary = (letter: string) => diaries.toUpperCase().includes(letter);
  const isAppointment = ddisappt.toUpperCase() === 'Y' || isInDiary('A');
  if (isAppointment && hasName(assignees, ccode)) return true;
  const isCrewWork = isInDiary('O') || isInDiary('W');
  return (isCrewWork && hasName(crew, ccode)) || hasName(crew, cdiaryname);
}

/** Reads the user's diary entries of today, with their jobs. With "Y", only reads tasks. */
async function readToday(isTask?: 'Y'): Promise<HomeEntry[]> {
  const pairs = await diary.getRemovals({ ...diary.wrapper('today'), isTask });
  return pairs.filter((pair) => isOwnDiaryEntry(pair.diary)).map((pair) => ({ ...pair, tableID: pair.diary.tableID }));
}

/** Reads the rows for the tiles of the home page. */
export const homeRows = {
  /** All appointments and tasks of today, sorted by time. */
  readSchedule: () => readToday(),

  /** The newest tasks of today. They are limited only here, because most of today's tasks may belong to others. */
  readTasks: async () => (await readToday('Y')).sort((a, b) => b.tableID - a.tableID).slice(0, MAX_ROWS),

  readInbox: (): Promise<Chat[]> => chat.get({ ...chat.wrapper(), folder: 'inbox', getLast: MAX_ROWS }),
  readNews: (): Promise<Diary[]> => diary.get({ type: 'News', getLast: MAX_ROWS }),
  readEvents: (): Promise<Event[]> => event.get({ ...event.wrapper(false, MAX_ROWS), level: 'High' }),
};
