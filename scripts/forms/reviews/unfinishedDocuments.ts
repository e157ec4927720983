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

const removeIfUnchanged = (storageKey: string, text: string): void => {
  if (storage.get(storageKey) === text) storage.remove(storageKey);
};

interface UnfinishedPdf {
  title: string;
  isVehicle?: boolean;
  /** Is missing if an earlier version of the app has stored this. */
  editedAt?: Date;
  /** The user hasn't left the review yet, so its answers decide whether it needs a PDF. */
  isBeingEdited?: boolean;
}

/**
 * The reviews whose PDF isn't stored yet. If the app is closed before that, the PDF is created when the same user
 * starts the app again.
 */
export const unfinishedReviewPdfs = {
  /** Returns the function that removes the review again, unless it was added once more in the meantime. */
  add(review: Review, { title, editedAt, isBeingEdited }: UnfinishedPdf): () => void {
    const text = JSON.stringify({ title, isVehicle: review.options.isVehicle, editedAt, isBeingEdited });
    storage.set(storageKeyOf(review), text);
    // A new job may have got its final number, which changes the key.
    return () => removeIfUnchanged(storageKeyOf(review), text);
  },

  all: () =>
    storage.keys().flatMap((storageKey) => {
      if (!storageKey.startsWith(userPrefix())) return [];
      const text = storage.get(storageKey) ?? '';
      const { title, isVehicle, editedAt, isBeingEdited }: UnfinishedPdf = JSON.parse(text);
      const options = { ...parseStorageKey(storageKey), isVehicle };
      return {
        title,
        options,
        editedAt: editedAt && new Date(editedAt),
        isBeingEdited,
        forget: () => removeIfUnchanged(storageKey, text),
      };
    }),
};
