import type { SyncRequest } from '../wire/request';

/** Operations of the office that a screen asks for by name. */
const directKinds = new Set([
  'Barcode',
  'SetLocation',
  'SetLocations',
  'SetPallet',
  'GetFile',
  'GetCode',
  'GetImages',
  'UnPack',
  'SetCasing',
  'SaveObject',
  'CreateCopies',
  'AddArtwork',
  'AddComponent',
  'AddContainer',
  'GetRates',
  'ChangePassword',
  'Connect',
  'FinaliseSync',
]);

/**
 * The name of a kind of run: a direct one, "JobSync", "FileSync", "AllSync", "ChatSync", "BackgroundSync",
 * "UserSync_" with a user's name, or one that replaces a whole table: "CodeSync_ALL", "ChatSync_ALL".
 */
export type SyncType = string;

export function kindOf({ codeSync, loginSync, fileSync, all, type = '', username }: SyncRequest): SyncType {
  if (codeSync) return 'CodeSync_ALL';
  if (loginSync) return `UserSync_${username}`;
  if (fileSync) return 'FileSync';
  if (all) return 'AllSync';
  return directKinds.has(type) ? type : 'JobSync';
}

/** A run that brings a whole table anew. */
export const isFull = (kind: SyncType): boolean => kind.endsWith('_ALL');

/** Whose settings a run is for; a name may hold a "_" itself. */
export const userOf = (kind: SyncType): string => (kind.startsWith('UserSync_') ? kind.slice('UserSync_'.length) : '');
