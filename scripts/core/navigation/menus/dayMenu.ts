import { code } from '#records/codes/code';

/** The menu of the day's reviews: its first level, or what lies behind one tab. */
export const dayMenu = {
  buildDayMenu: code.getDayMenu,
  buildDayMenuTab: code.getDayMenuTab,
};
