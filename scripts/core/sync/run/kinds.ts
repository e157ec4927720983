import { type PageOperation, pageOperations, type SyncRequest } from '../wire/request';

/**
 * The kind of a sync run, which decides what is sent and requested:
 * - the name of an operation, such as "SetLocation": a page has requested it
 * - "JobSync": jobs, for example those of the coming days
 * - "ChatSync": messages. This is the regular run, which also sends the pending changes
 * - "BackgroundSync": messages and the jobs of the coming days
 * - "FileSync": sends one file
 * - "AllSync": sends all pending changes, including files
 * - "UserSync_JS": the settings and menus of the user "JS"
 * - "CodeSync_ALL" and "ChatSync_ALL": the complete reference data, or all messages. They replace those on the device
 */
export type SyncType = string;

/** Starts every few minutes. */
export const REGULAR_SYNC: SyncType = 'ChatSync';

export function runKindOf({ codeSync, loginSync, fileSync, all, type = '', username }: SyncRequest): SyncType {
  if (codeSync) return 'CodeSync_ALL';
  if (loginSync) return `UserSync_${username}`;
  if (fileSync) return 'FileSync';
  if (all) return 'AllSync';
  return pageOperations.includes(type as PageOperation) ? type : 'JobSync';
}

export const isFullDownload = (kind: SyncType): boolean => kind.endsWith('_ALL');

export const isReferenceDataDownload = (kind: SyncType): boolean => kind === 'CodeSync_ALL';

/** Returns "J_S" for "UserSync_J_S", and an empty text for other runs. */
export const settingsUserOf = (kind: SyncType): string =>
  kind.startsWith('UserSync_') ? kind.slice('UserSync_'.length) : '';
