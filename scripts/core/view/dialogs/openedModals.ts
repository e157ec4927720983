/**
 * Counts the dialogs of `modals` since the app started. This is a file of its own, because dialogs import buttons, and
 * buttons need this number.
 */
export const openedModals = { count: 0 };
