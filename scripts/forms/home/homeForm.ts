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
    /** The row IDs of the news and the help text that the next page shows. */
    newsID: number;
    helpID: number;
  }
}

/**
 * Opens a diary entry. It becomes the current one, and so does its job. If the job isn't on this device, nothing opens.
 * The entry can have a page with its whole summary or a simpler one. That depends on its diary: "O" for operations and
 * "W" for the warehouse have a summary.
 */
async function openDiaryEntry({ tableID, diary }: HomeEntry): Promise<void> {
  if (!(await setCurrentRemoval(diary.rpidnumber)) || !(await setCurrentDiary(tableID))) return;
  const { dddiary, ddkeyaction } = current.diary;
  const hasSummary = /[ow]/i.test(dddiary) || ddkeyaction === 'Survey';
  await navigate.toPage(hasSummary ? 'diarySummary.html' : 'diaryDetails.html');
}

/** Opens a message and marks it as read. If it can't be marked, it is opened all the same. */
async function openMessage({ tableID }: Chat): Promise<void> {
  await chat.save({ tableID, chread: 'Y' }).catch(chat.err);
  bb.set('messageWrapper', { tableId: tableID, type: 'Message', action: 'Read' });
  await navigate.toPage('message.html');
}

/** The home page. Its tiles show the appointments of the day, new messages, news and a tip. */
export const homeForm = {
  openDiaryEntry,
  openMessage,
  openNews: ({ tableID }: Diary) => navigate.toPageWith('newsDetails.html', () => bb.set('newsID', tableID)),
  openTip: ({ tableID }: Code) => navigate.toPageWith('helpDetails.html', () => bb.set('helpID', tableID)),

  async show(): Promise<void> {
    void contextMenu.setMenuTags();
    homeTip.loadPreviousTip();
    await homeForm.display();
  },

  /** Loads all tiles again. This is also called after each sync, even if another page is open. */
  async display(): Promise<void> {
    await Promise.all(Object.values(tiles).map((tile) => tile.load()));
  },

  reset(): void {
    for (const tile of Object.values(tiles)) tile.reset();
  },
};
