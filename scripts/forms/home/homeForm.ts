import { contextMenu } from '#core/navigation/menus/contextMenu';
import { navigate } from '#core/navigation/navigate';
import { helpScreen } from '#core/view/layers/helpScreen';
import { spinner } from '#core/view/layers/spinner';
import type { RowEvent } from '#core/view/lists/list';
import { templates } from '#core/view/lists/templates';
import type { Chat, Code, Diary } from '#database/rows';
import { setCurrentDiary, setCurrentRemoval } from '#records/diary/currentJob';
import { chat } from '#records/messages/chat';
import { bb } from '#session/bb';
import { current } from '#session/current';
import type { HomeEntry } from './homeRows';
import { homeTiles as tiles } from './homeTiles';
import { homeTip } from './homeTip';

/** The next pages work on the entry and on its job. The job goes first: one that is not on the device takes no entry. */
async function openEntry({ dataItem: { tableID, diary } }: RowEvent<HomeEntry>): Promise<void> {
  if (!(await setCurrentRemoval(diary.rpidnumber)) || !(await setCurrentDiary(tableID))) return;
  const { dddiary, ddkeyaction } = current.diary;
  const hasSummary = /[ow]/i.test(dddiary) || ddkeyaction === 'Survey';
  await navigate.toPage(hasSummary ? 'diarySummary.html' : 'diaryDetails.html');
}

/** Not being able to note that a message was read is no reason to withhold it. */
async function openMessage({ dataItem: { tableID } }: RowEvent<Chat>): Promise<void> {
  await chat.save({ tableID, chread: 'Y' }).catch(chat.err);
  bb.set('messageWrapper', { tableId: tableID, type: 'Message', action: 'Read' });
  await navigate.toPage('message.html');
}

/** Opens a page on the record whose row id it finds on the blackboard. */
function openRecord(key: string, tableID: number, page: string): void {
  bb.set(key, tableID);
  void navigate.toPage(page);
}

/** The home page: the day at a glance, and the way to everything behind it. */
export const homeForm = {
  init: () =>
    templates.loadTemplates([
      { listId: 'homeDiary', dataSource: tiles.tasks.rows, clickBinding: openEntry },
      { listId: 'homeTasklist', templateId: 'homeDiary', dataSource: tiles.tasklist.rows, clickBinding: openEntry },
      { listId: 'homeInbox', templateId: 'homeMessages', dataSource: tiles.inbox.rows, clickBinding: openMessage },
      {
        listId: 'homeNews',
        dataSource: tiles.news.rows,
        clickBinding: ({ dataItem }: RowEvent<Diary>) => openRecord('newsID', dataItem.tableID, 'newsDetails.html'),
      },
      {
        listId: 'homeTips',
        dataSource: tiles.tips.rows,
        clickBinding: ({ dataItem }: RowEvent<Code>) => openRecord('helpID', dataItem.tableID, 'helpDetails.html'),
      },
      { listId: 'homeEvents', dataSource: tiles.events.rows, clickBinding: () => {} },
    ]),

  async show(): Promise<void> {
    navigate.setTitle('Home', true);
    contextMenu.initDrawer('drawerContextMenu', 'Menu');
    void contextMenu.setMenuTags();
    helpScreen.showHelp('Home', 'Home', false);
    homeTip.startVisit();
    await spinner.during('homeFormShow', homeForm.display);
  },

  /** Reads all tiles anew, on screen or not: a sync calls it when it has brought something. */
  async display(): Promise<void> {
    await Promise.all(Object.values(tiles).map((tile) => tile.fill()));
  },

  reset(): void {
    for (const tile of Object.values(tiles)) tile.reset();
  },
};
