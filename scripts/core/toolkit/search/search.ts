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

  /** Answers the remembered search and runs `success` with it; with none remembered, runs `failure`. */
  getSearch<T>(id: string, success?: (params: T) => unknown, failure?: () => unknown): T | null {
    if (!saved.has(id)) {
      failure?.();
      return null;
    }
    const params = saved.get(id) as T;
    success?.(params);
    return params;
  },

  /** Puts a text into all search boxes; without one, the number of the current job, unless they are to be emptied. */
  setfilter: (text = '', clear = false): void => searchLists(text || (clear ? '' : current.removal.rnumber)),

  clearFilter: (): void => searchLists(''),
};
