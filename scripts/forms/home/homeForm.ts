import { contextMenu } from '#core/navigation/menus/contextMenu';
import { navigate } from '#core/navigation/navigate';
import type { Chat, Code, Diary } from '#database/rows';
import { setCurrentDiary, setCurrentRemoval } from '#records/diary/currentJob';
import { chat } from '#records/messages/chat';
import { bb } from '#session/bb';
import { current } from '#session/current';
import type { HomeEntry } from './homeRows';
import { homeTiles as tiles } from './homeTiles';
import { homeTip } from './homeTip';

declare module '#session/bb' {
  interface BlackboardValues {
    newsID: number;
    helpID: number;
  }
}

/** The next pages work on the entry and on its job. The job goes first: one that is not on the device takes no entry. */
async function openDiaryEntry({ tableID, diary }: HomeEntry): Promise<void> {
  if (!(await setCurrentRemoval(diary.rpidnumber)) || !(await setCurrentDiary(tableID))) return;
  const { dddiary, ddkeyaction } = current.diary;
  const hasSummary = /[ow]/i.test(dddiary) || ddkeyaction === 'Survey';
  await navigate.toPage(hasSummary ? 'diarySummary.html' : 'diaryDetails.html');
}

/** Not being able to note that a message was read is no reason to withhold it. */
async function openMessage({ tableID }: Chat): Promise<void> {
  await chat.save({ tableID, chread: 'Y' }).catch(chat.err);
  bb.set('messageWrapper', { tableId: tableID, type: 'Message', action: 'Read' });
  await navigate.toPage('message.html');
}

/** The home page: the day at a glance, and the way to everything behind it. */
export const homeForm = {
  openDiaryEntry,
  openMessage,
  openNews: ({ tableID }: Diary) => navigate.toPageWith('newsDetails.html', () => bb.set('newsID', tableID)),
  openTip: ({ tableID }: Code) => navigate.toPageWith('helpDetails.html', () => bb.set('helpID', tableID)),

  async show(): Promise<void> {
    void contextMenu.setMenuTags();
    homeTip.startVisit();
    await homeForm.display();
  },

  /** Reads all tiles anew, on screen or not: a sync calls it when it has brought something. */
  async display(): Promise<void> {
    await Promise.all(Object.values(tiles).map((tile) => tile.fill()));
  },

  reset(): void {
    for (const tile of Object.values(tiles)) tile.reset();
  },
};
