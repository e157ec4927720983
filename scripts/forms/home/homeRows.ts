import type { Chat, Diary, Event } from '#database/rows';
import { hasName } from '#records/diary/assigned';
import { type DiaryPair, diary } from '#records/diary/diary';
import { chat } from '#records/messages/chat';
import { event } from '#records/messages/event';
import { current } from '#session/current';

/** No tile but the schedule ever shows more. */
const NEWEST = 5;

/** A diary entry with its job; it keeps its place on screen by the entry's row id. */
export type HomeEntry = DiaryPair & { tableID: number };

/** Whether an entry is the user's: an appointment assigned to him, or work that names him among the crew. */
export function isOwnEntry({ ddisappt, dddiary, ddassigned, ddlabact }: Diary): boolean {
  const { ccode, cdiaryname } = current.user;
  const isIn = (letter: string) => dddiary.toUpperCase().includes(letter);
  const isAppointment = ddisappt.toUpperCase() === 'Y' || isIn('A');
  if (isAppointment && hasName(ddassigned, ccode)) return true;
  return ((isIn('O') || isIn('W')) && hasName(ddlabact, ccode)) || hasName(ddlabact, cdiaryname);
}

async function getToday(isTask?: 'Y'): Promise<HomeEntry[]> {
  const pairs = await diary.getRemovals({ ...diary.wrapper('today'), isTask });
  return pairs.filter((pair) => isOwnEntry(pair.diary)).map((pair) => ({ ...pair, tableID: pair.diary.tableID }));
}

/** What the tiles of the home page show. */
export const homeRows = {
  /** In the order of the day. */
  getSchedule: () => getToday(),

  /** Chosen among the user's own: the newest tasks of the day may all be somebody else's. */
  getTasks: async () => (await getToday('Y')).sort((a, b) => b.tableID - a.tableID).slice(0, NEWEST),

  getInbox: (): Promise<Chat[]> => chat.get({ ...chat.wrapper(), folder: 'inbox', getLast: NEWEST }),
  getNews: (): Promise<Diary[]> => diary.get({ type: 'News', getLast: NEWEST }),
  getEvents: (): Promise<Event[]> => event.get({ ...event.wrapper(false, NEWEST), level: 'High' }),
};
