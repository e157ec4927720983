import { navigate } from '#core/navigation/navigate';
import { addQuery } from '#core/view/pages/address';
import { bb } from '#session/bb';

declare module '#session/bb' {
  interface BlackboardValues {
    /** "yes" opens the next review to be read, with a button "Edit". */
    reviewReadOnly: string;
  }
}

interface BegunReview {
  type: string;
  title: string;
  /** A job's number, or the `dayKey` of a day's review; the current job when left out. */
  key?: string;
  /** The item that it is about, by the office's key. */
  riid?: string;
  /** The diary entry that it belongs to, if it is not the whole job's. */
  ddid?: string;
}

/** Opens a review that was begun: first to be read, and on demand to be changed. */
export function showReview({ type, title, key, riid, ddid }: BegunReview): Promise<boolean> {
  const ofEntry = ddid ? { diary: 'true', ddid } : {};
  const query = { isJob: 'true', rp: key, riid, ...ofEntry, submenu: type, settitle: title };
  return navigate.toPageWith(addQuery('review.html', query), () => {
    bb.set('reviewType', type);
    bb.set('reviewReadOnly', 'yes');
  });
}
