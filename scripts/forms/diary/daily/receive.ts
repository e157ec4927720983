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
 * The difference between two tokens that are 15 minutes apart. A token is a time in the form YYMMDDHHmmss and
 * milliseconds. If a new hour has begun, the difference is larger, and the office is asked a little earlier.
 */
const FIFTEEN_MINUTES = 1_500_000;

export const isFetchingDiaryEntries = signal(false);

/** Whether the last sync was more than 15 minutes ago. */
const isDue = (): boolean => !!lastSyncToken() && Number(dates.toToken()) - Number(lastSyncToken()) > FIFTEEN_MINUTES;

/**
 * Asks the office for the diary entries of the listed days, while the user can go on working. This happens with "Force"
 * if the user has tapped on "Refresh". Only then do they read about a failure.
 */
export async function fetchDiaryEntries(force?: 'Force'): Promise<void> {
  if (isFetchingDiaryEntries.value || (!force && (isOffline() || !isDue()))) return;
  const { query, kind: diary } = diaryListState;
  isFetchingDiaryEntries.value = true;
  try {
    if (!(await navigate.checkConnection(true))) return;
    const result = await sync.sendRequest({ ...datesToRequest(query), username: '', diary, silent: true }, 'alone');
    if (!isOffline()) void sync.finaliseSync();
    if (force && result.outcome !== 'done') message.popup(addReason('The diary could not be updated', result), 'long');
  } finally {
    isFetchingDiaryEntries.value = false;
  }
}
