import { bb } from '#session/bb';
import { current } from '#session/current';
import { enableRecord, restorePoint } from '../history/pageHistory';

/*
 * The day's work is the daily menu, and the pages that its tasks open. If the user opens something else through a tab
 * or the drawer, `leave` remembers the menu, the job and the diary entry. When the daily menu opens again, `resume`
 * restores the menu. The menu operation "restoreHistory()" selects the job and the diary entry again.
 */

/** These shared values (`bb`) say which menu and which entry the user has opened. */
const menuKeys = ['MenuMode', 'NavTitle', 'parentmenu', 'parentmenucode', 'submenu', 'reviewType'] as const;

declare module '#session/bb' {
  interface BlackboardValues {
    /** The values of `menuKeys`. */
    PreserveMenu: string[];
    /** The job number, and the row ID of the diary entry. */
    TodayRemoval: string;
    TodayDiary: number;
  }
}

/** If these values stayed, the next page would show the title of the menu entry that has opened the last page. */
function forgetMenuEntry(): void {
  for (const key of ['parentmenu', 'parentmenucode', 'submenu', 'reviewType'] as const) bb.set(key, '');
}

export const workday = {
  leave(): void {
    const isAtDayWork = restorePoint.isAtDayWork;
    if (isAtDayWork) {
      bb.set(
        'PreserveMenu',
        menuKeys.map((key) => bb.get(key)),
      );
      bb.set('TodayRemoval', current.removal.rnumber);
      bb.set('TodayDiary', current.diary.tableID);
    }
    enableRecord(false);
    forgetMenuEntry();
  },

  /** The user starts with the whole daily menu again. */
  restart(): void {
    for (const key of ['PreserveMenu', 'TodayRemoval', 'TodayDiary'] as const) bb.del(key);
    forgetMenuEntry();
  },

  resume(): void {
    const isAtDayWork = restorePoint.isAtDayWork;
    if (!isAtDayWork) {
      const rememberedValues = bb.get('PreserveMenu');
      for (const [index, key] of menuKeys.entries()) bb.set(key, rememberedValues[index] ?? '');
    }
    restorePoint.isAtDayWork = true;
  },

  forgetMenuEntry,
};
