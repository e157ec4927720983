/*
 * Lists the diary entries of type "News" and opens the chosen one on the details page. The rows
 * are loaded at the start of a visit and again after a sync, so refresh only has to run the sync
 * and doesn't load them itself.
 */
import { navigate } from '#core/navigation/navigate';
import { addReason } from '#core/sync/requests/syncDialogs';
import { sync } from '#core/sync/sync';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import type { DiaryEntry } from '#database/rows';
import { diary } from '#records/diary/diary';
import { bb } from '#session/bb';

const news = new DataSource<DiaryEntry>({ search: ['dddesc'] });

const load = (): Promise<void> => news.load(diary.get({ type: 'News' }));

/**
 * Nothing is requested without a connection. The sync is finalised before the outcome is looked
 * at, so this also happens when the request wasn't done.
 */
async function refresh(): Promise<void> {
  if (!(await navigate.checkConnection(true))) return;
  const result = await sync.sendRequest({ process: 'getsync', type: 'News', start: 'now', end: 'now' }, 'alone');
  await sync.finaliseSync();
  if (result.outcome !== 'done') message.popup(addReason('Refresh Failed', result), 'long');
}

const commands: Command[] = [{ text: 'Refresh', icon: 'refresh', run: refresh }];

export const newsForm = {
  news,
  commands,
  refresh,
  // The id is handed over through bb, where newsDetailsForm reads it as its first id.
  open: ({ tableID }: DiaryEntry) => navigate.toPageWith('newsDetails.html', () => bb.set('newsID', tableID)),
  show: ({ visit }: PageEvent): Promise<void> => visit.loadNowAndAfterSync(load),
  hide: (): void => news.clear(),
};
