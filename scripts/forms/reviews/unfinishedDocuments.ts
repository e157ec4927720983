import type { Review, ReviewOptions } from '#core/review/review';
import { storage } from '#device/storage';
import { current } from '#session/current';

const parts = ['type', 'key', 'ddid', 'riid', 'visit'] as const;

const ownPrefix = () => `paper/${encodeURIComponent(current.sync.username)}/`;

/** A new job may get its number meanwhile: between slashes, it is replaced. */
const nameOf = ({ options, diaryEntryId }: Review): string =>
  ownPrefix() + parts.map((part) => encodeURIComponent({ ...options, visit: diaryEntryId }[part] ?? '')).join('/');

function optionsIn(name: string): ReviewOptions {
  const [type = '', key = '', ddid, riid, visit] = name.slice(ownPrefix().length).split('/').map(decodeURIComponent);
  return { type, key, ddid, riid, diaryEntryId: visit };
}

/** The reviews of which the user's papers are still to be made: should the app end before, they are made at his next start. */
export const unfinishedDocuments = {
  add: (review: Review, title: string): void =>
    storage.set(nameOf(review), JSON.stringify({ title, isVehicle: review.options.isVehicle })),

  delete: (review: Review): void => storage.remove(nameOf(review)),

  all: () =>
    storage.keys().flatMap((name) => {
      if (!name.startsWith(ownPrefix())) return [];
      const { title, isVehicle }: { title: string; isVehicle?: boolean } = JSON.parse(storage.get(name) ?? '');
      return { title, options: { ...optionsIn(name), isVehicle }, forget: () => storage.remove(name) };
    }),
};
