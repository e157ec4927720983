import { contextMenu } from '#core/navigation/menus/contextMenu';
import { navigate } from '#core/navigation/navigate';
import type { DiaryEntry, ReferenceData, StoredMessage } from '#database/rows';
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

async function openDiaryEntry({ tableID: entryId, diary: { rpidnumber: jobNumber } }: HomeEntry): Promise<void> {
  if (!(await setCurrentRemoval(jobNumber)) || !(await setCurrentDiary(entryId))) return;
  const { dddiary: diaries, ddkeyaction: kindOfWork } = current.diary;
  // "O" is the diary for operations, "W" the one for the warehouse.
  const hasSummary = /[ow]/i.test(diaries) || kindOfWork === 'Survey';
  await navigate.toPage(hasSummary ? 'diarySummary.html' : 'diaryDetails.html');
}

async function openMessage({ tableID }: StoredMessage): Promise<void> {
  await chat.save({ tableID, chread: 'Y' }).catch(chat.err);
  bb.set('messageWrapper', { tableId: tableID, type: 'Message', action: 'Read' });
  await navigate.toPage('message.html');
}

export const homeForm = {
  openDiaryEntry,
  openMessage,
  openNews: ({ tableID }: DiaryEntry) => navigate.toPageWith('newsDetails.html', () => bb.set('newsID', tableID)),
  openTip: ({ tableID }: ReferenceData) => navigate.toPageWith('helpDetails.html', () => bb.set('helpID', tableID)),

  async show(): Promise<void> {
    void contextMenu.setMenuTags();
    homeTip.loadPreviousTip();
    await homeForm.display();
  },

  /** This is also called after each sync, even if another page is open. */
  async display(): Promise<void> {
    await Promise.all(Object.values(tiles).map((tile) => tile.load()));
  },

  reset(): void {
    for (const tile of Object.values(tiles)) tile.reset();
  },
};
