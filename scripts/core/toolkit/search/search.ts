import { searchLists } from '#core/view/lists/list';
import { current } from '#session/current';
import { events } from '#session/events';

const savedSearches = new Map<string, unknown>();

// Searches contain the names of jobs and people, which the next user must not see.
events.on('sessionReset', () => savedSearches.clear());

/** Remembers the last search of each page, so that the page can show the same results when the user returns. */
export const search = {
  /** Without `params`, the search is forgotten. */
  setSearch(id: string, params?: unknown): void {
    if (params) savedSearches.set(id, params);
    else savedSearches.delete(id);
  },

  getSearch: <T>(id: string): T | undefined => savedSearches.get(id) as T | undefined,

  // The app doesn't use these functions yet. Keep them and their names.
  /**
   * Writes a text into all search boxes. Without a text, writes the number of the current job, or nothing with `clear`.
   */
  setfilter: (text = '', clear = false): void => searchLists(text || (clear ? '' : current.removal.rnumber)),
  clearFilter: (): void => searchLists(''),
};
