/** Keeps a copy of the app on the device after the first visit, so that it opens without a network. */
export const offline = {
  async keep(): Promise<void> {
    if (import.meta.env.DEV || !('serviceWorker' in navigator)) return;
    await navigator.serviceWorker.register('/sw.js');
    // A browser may clear what it calls unimportant when the device runs short; unsent work is not.
    await navigator.storage?.persist?.();
  },
};
