import { drawable } from '../session/current';

/** The menu on the menu screen: the program of its codes, and the mode that says how they are drawn. */
export const shownMenu = drawable({ type: '', mode: '' });
