import { type Operation, operations, type SyncRequest } from '../wire/request';

/**
 * The name of a kind of run: a direct one, "JobSync", "FileSync", "AllSync", "ChatSync", "BackgroundSync",
 * "UserSync_" with a user's name, or one that replaces a whole table: "CodeSync_ALL", "ChatSync_ALL".
 */
export type SyncType = string;

export function runKindOf({ codeSync, loginSync, fileSync, all, type = '', username }: SyncRequest): SyncType {
  if (codeSync) return 'CodeSync_ALL';
  if (loginSync) return `UserSync_${username}`;
  if (fileSync) return 'FileSync';
  if (all) return 'AllSync';
  return operations.includes(type as Operation) ? type : 'JobSync';
}

/** A run that brings a whole table anew. */
export const isFullDownload = (kind: SyncType): boolean => kind.endsWith('_ALL');

/** Whose settings a run is for; a name may hold a "_" itself. */
export const settingsUserOf = (kind: SyncType): string =>
  kind.startsWith('UserSync_') ? kind.slice('UserSync_'.length) : '';
