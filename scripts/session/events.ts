/**
 * What a lower floor tells an upper one, and what comes with each.
 * A floor adds its own: `declare module '#session/events' { interface AppEvents { jobSaved: { rnumber: string } } }`.
 */
export interface AppEvents {
  /** The code buffer was loaded, or rows were merged into it: timers and menus that follow settings start anew. */
  codesLoaded: undefined;
  /** The session record was reset, at start-up, at logout or for a new day: nobody's pages and timers may live on. */
  sessionReset: undefined;
  /** Nobody is signed in any more: what outlives a restart of the app has to go too. */
  sessionEnded: undefined;
  /** Something that the user has to read, from a floor that has no screen. `params` fills "%1". */
  notice: {
    title: string;
    text: string;
    params?: string;
    /** Comes by itself, and can wait; the others answer something that the user has just done. */
    canWait?: boolean;
  };
}

type Listener<K extends keyof AppEvents> = (detail: AppEvents[K]) => void;
type Detail<K extends keyof AppEvents> = AppEvents[K] extends undefined ? [] : [detail: AppEvents[K]];

const listeners = new Map<keyof AppEvents, Set<Listener<never>>>();

export const events = {
  /** Answers the operation that stops listening. */
  on<K extends keyof AppEvents>(name: K, listener: Listener<K>): () => void {
    const all = listeners.get(name) ?? new Set();
    listeners.set(name, all.add(listener));
    return () => void all.delete(listener);
  },

  /** One listener's failure keeps nobody else from hearing: it surfaces as an uncaught error. */
  emit<K extends keyof AppEvents>(name: K, ...[detail]: Detail<K>): void {
    for (const listener of [...(listeners.get(name) ?? [])]) {
      try {
        (listener as Listener<K>)(detail as AppEvents[K]);
      } catch (error) {
        queueMicrotask(() => {
          throw error;
        });
      }
    }
  },
};
