import { bb } from '#session/bb';
import { current } from '#session/current';
import { enableRecord, restorePoint } from '../history/visited';

/** Where the user stood in the day's work when a tab or the drawer led him away: each note, and what it is a copy of. */
const notes = {
  PreserveMenuMode: 'MenuMode',
  PreserveMenuTitle: 'NavTitle',
  PreserveMenuParent: 'parentmenu',
  PreserveMenuParentCode: 'parentmenucode',
  PreserveMenuSub: 'submenu',
  PreserveReviewType: 'reviewType',
};

/** What the entry that opened a page has left behind: its title must not stand over a page that it didn't open. */
function forgetEntry(): void {
  for (const key of ['parentmenu', 'parentmenucode', 'submenu', 'reviewType']) bb.set(key, '');
}

/** The bookmark in the day's work. */
export const workday = {
  /** For a page that is no part of the day's work. */
  leave(): void {
    if (restorePoint.recording) {
      for (const [note, key] of Object.entries(notes)) bb.set(note, bb.get(key));
      bb.set('TodayRemoval', current.removal.rnumber);
      bb.set('TodayDiary', current.diary.tableID);
    }
    enableRecord(false);
    forgetEntry();
  },

  /** Starts the day's menu over. */
  restart(): void {
    for (const note of [...Object.keys(notes), 'TodayRemoval', 'TodayDiary']) bb.del(note);
    forgetEntry();
  },

  /** The day's menu shows again: the walk goes on from where it was. */
  resume(): void {
    if (!restorePoint.recording) for (const [note, key] of Object.entries(notes)) bb.set(key, bb.get(note));
    restorePoint.recording = true;
  },

  forgetEntry,
};
