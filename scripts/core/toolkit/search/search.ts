import { searchLists } from '#core/view/lists/list';
import { current } from '#session/current';
import { events } from '#session/events';

const saved = new Map<string, unknown>();

/** They name jobs and people: nothing for the next user. */
events.on('sessionReset', () => saved.clear());

/** The last search of each list, and the search boxes over the lists. */
export const search = {
  /** Remembers a list's search under a name of the screen's choice; without any, forgets it. */
  setSearch(id: string, params?: unknown): void {
    if (params) saved.set(id, params);
    else saved.delete(id);
  },

  getSearch: <T>(id: string): T | undefined => saved.get(id) as T | undefined,

  // Offered by name; the app itself has no caller.
  /** Puts a text into all search boxes; without one, the number of the current job, unless they are to be emptied. */
  setfilter: (text = '', clear = false): void => searchLists(text || (clear ? '' : current.removal.rnumber)),
  clearFilter: (): void => searchLists(''),
};
