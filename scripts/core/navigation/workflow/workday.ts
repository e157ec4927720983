import { bb } from '#session/bb';
import { current } from '#session/current';
import { enableRecord, restorePoint } from '../history/pageHistory';

const notes = ['MenuMode', 'NavTitle', 'parentmenu', 'parentmenucode', 'submenu', 'reviewType'] as const;

declare module '#session/bb' {
  interface BlackboardValues {
    /** Where the user stood in the day's work when a tab or the drawer led him away: copies of the notes above. */
    PreserveMenu: string[];
    TodayRemoval: string;
    TodayDiary: number;
  }
}

/** What the entry that opened a page has left behind: its title must not stand over a page that it didn't open. */
function forgetEntry(): void {
  for (const key of ['parentmenu', 'parentmenucode', 'submenu', 'reviewType'] as const) bb.set(key, '');
}

export const workday = {
  /** For a page that is no part of the day's work. */
  leave(): void {
    if (restorePoint.isRecording) {
      bb.set(
        'PreserveMenu',
        notes.map((key) => bb.get(key)),
      );
      bb.set('TodayRemoval', current.removal.rnumber);
      bb.set('TodayDiary', current.diary.tableID);
    }
    enableRecord(false);
    forgetEntry();
  },

  /** Starts the day's menu over. */
  restart(): void {
    for (const note of ['PreserveMenu', 'TodayRemoval', 'TodayDiary'] as const) bb.del(note);
    forgetEntry();
  },

  /** The day's menu shows again: the walk goes on from where it was. */
  resume(): void {
    if (!restorePoint.isRecording)
      for (const [place, key] of notes.entries()) bb.set(key, bb.get('PreserveMenu')[place] ?? '');
    restorePoint.isRecording = true;
  },

  forgetMenuEntry: forgetEntry,
};
