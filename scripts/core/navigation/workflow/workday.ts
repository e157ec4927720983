import { bb } from '#session/bb';
import { current } from '#session/current';
import { enableRecord, restorePoint } from '../history/pageHistory';

/** The keys of the shared values (`bb`) that say which menu and which entry of the day's work the user has opened. */
const menuKeys = ['MenuMode', 'NavTitle', 'parentmenu', 'parentmenucode', 'submenu', 'reviewType'] as const;

declare module '#session/bb' {
  interface BlackboardValues {
    /** The values of `menuKeys` from the time when the user left the day's work through a tab or the drawer. */
    PreserveMenu: string[];
    /** The job, and the row id of the diary entry, from the same time. */
    TodayRemoval: string;
    TodayDiary: number;
  }
}

/** Forgets the menu entry that has opened the last page, so that the next page doesn't show the title of this entry. */
function forgetMenuEntry(): void {
  for (const key of ['parentmenu', 'parentmenucode', 'submenu', 'reviewType'] as const) bb.set(key, '');
}

/**
 * The day's work: the daily menu and the pages that its tasks open. If the user opens something else in between, for
 * example through a tab, they can later continue with the same task.
 */
export const workday = {
  /**
   * Is called before a page opens that isn't part of the day's work. Remembers the menu, the job and the diary entry.
   */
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
    enableRecord(false); // pages that open from now on don't belong to the day's work
    forgetMenuEntry();
  },

  /** Forgets the values that `leave` has remembered, so that the user starts with the whole daily menu again. */
  restart(): void {
    for (const key of ['PreserveMenu', 'TodayRemoval', 'TodayDiary'] as const) bb.del(key);
    forgetMenuEntry();
  },

  /** Is called when the daily menu opens. Restores the menu that `leave` has remembered. */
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
