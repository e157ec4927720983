import { signal } from '@preact/signals-core';
import { navigate } from '#core/navigation/navigate';
import { lastSyncToken } from '#core/sync/receiving/syncTokens';
import { addReason } from '#core/sync/requests/syncDialogs';
import { sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { dates } from '#session/formats/dates';
import { diaryListState } from './entryList';
import { datesToRequest } from './ranges';

/**
 * The difference between two sync tokens that are 15 minutes apart. A token is a time in the form YYMMDDHHmmss and
 * milliseconds. If a new hour has begun, the difference is larger, so the next download starts a little earlier.
 */
const FIFTEEN_MINUTES = 1_500_000;

export const isFetchingDiaryEntries = signal(false);

const wasLastSyncLongAgo = (): boolean =>
  !!lastSyncToken() && Number(dates.toToken()) - Number(lastSyncToken()) > FIFTEEN_MINUTES;

/** "Force" means that the user has tapped on "Refresh". */
export async function fetchDiaryEntries(force?: 'Force'): Promise<void> {
  const isNeeded = force || (!isOffline() && wasLastSyncLongAgo());
  if (isFetchingDiaryEntries.value || !isNeeded) return;
  const { query, diaryLetter: diary } = diaryListState;
  isFetchingDiaryEntries.value = true;
  try {
    if (!(await navigate.checkConnection(true))) return;
    const request = { ...datesToRequest(query), username: '', diary, silent: true };
    const result = await sync.sendRequest(request, 'alone');
    if (!isOffline()) void sync.finaliseSync();
    if (force && result.outcome !== 'done') message.popup(addReason('The diary could not be updated', result), 'long');
  } finally {
    isFetchingDiaryEntries.value = false;
  }
}
