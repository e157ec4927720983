import type { Review, ReviewOptions } from '#core/review/review';
import { storage } from '#device/storage';
import { current } from '#session/current';

const keyParts = ['type', 'jobOrDay', 'ddid', 'riid', 'diaryEntryId'] as const;

const userPrefix = () => `paper/${encodeURIComponent(current.sync.username)}/`;

/**
 * For example "paper/KIM/Handover/R1/3001//". The job number must be between slashes, because it is replaced there when
 * a new job gets its final number.
 */
function storageKeyOf({ options, diaryEntryId }: Review): string {
  const values = { ...options, diaryEntryId };
  return userPrefix() + keyParts.map((part) => encodeURIComponent(values[part] ?? '')).join('/');
}

function parseStorageKey(storageKey: string): ReviewOptions {
  const parts = storageKey.slice(userPrefix().length).split('/').map(decodeURIComponent);
  const [type = '', key = '', ddid, riid, diaryEntryId] = parts;
  return { type, jobOrDay: key, ddid, riid, diaryEntryId };
}

/**
 * The reviews whose PDF isn't stored yet. If the app is closed before that, the PDF is created when the same user
 * starts the app again.
 */
export const unfinishedReviewPdfs = {
  add: (review: Review, title: string): void =>
    storage.set(storageKeyOf(review), JSON.stringify({ title, isVehicle: review.options.isVehicle })),

  delete: (review: Review): void => storage.remove(storageKeyOf(review)),

  all: () =>
    storage.keys().flatMap((storageKey) => {
      if (!storageKey.startsWith(userPrefix())) return [];
      const { title, isVehicle }: { title: string; isVehicle?: boolean } = JSON.parse(storage.get(storageKey) ?? '');
      const options = { ...parseStorageKey(storageKey), isVehicle };
      return { title, options, forget: () => storage.remove(storageKey) };
    }),
};
