/** How many windows have been opened so far; in a place of its own, for the buttons that windows are made of. */
export const openedModals = { count: 0 };
