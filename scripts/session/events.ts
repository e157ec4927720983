/**
 * The events that a layer reports to the layers above it, with the details of each. Each module adds its own events:
 * `declare module '#session/events' { interface AppEvents { jobSaved: { rnumber: string } } }`.
 */
export interface AppEvents {
  /** The reference data in memory has changed. Timers and menus that depend on settings have to be updated. */
  codesLoaded: undefined;
  /** The session was reset: at the start, when the user signs out, or for a new day. Pages and timers have to end. */
  sessionReset: undefined;
  /** The user has signed out. What is stored for their session has to be deleted. */
  sessionEnded: undefined;
  /** A message for the user, from a layer that can't show one. `params` replaces "%1" in the text. */
  notice: {
    title: string;
    text: string;
    params?: string;
    /** The user isn't waiting for this message, so it may be shown later. Others are about what they have just done. */
    canWait?: boolean;
  };
}

type Listener<K extends keyof AppEvents> = (details: AppEvents[K]) => void;
type EventDetails<K extends keyof AppEvents> = AppEvents[K] extends undefined ? [] : [details: AppEvents[K]];

const listenersByEvent = new Map<keyof AppEvents, Set<Listener<never>>>();

export const events = {
  /** Returns the function that removes the listener. */
  on<K extends keyof AppEvents>(name: K, listener: Listener<K>): () => void {
    const listeners = listenersByEvent.get(name) ?? new Set();
    listenersByEvent.set(name, listeners.add(listener));
    return () => void listeners.delete(listener);
  },

  /** If a listener throws an error, the others are still called. The error is reported as an uncaught one. */
  emit<K extends keyof AppEvents>(name: K, ...[details]: EventDetails<K>): void {
    for (const listener of [...(listenersByEvent.get(name) ?? [])]) {
      try {
        (listener as Listener<K>)(details as AppEvents[K]);
      } catch (error) {
        queueMicrotask(() => {
          throw error;
        });
      }
    }
  },
};
