import { navigate } from '#core/navigation/navigate';
import { addQuery } from '#core/view/pages/address';
import { bb } from '#session/bb';

declare module '#session/bb' {
  interface BlackboardValues {
    /** With "yes", the next review shows its answers as text, with a button "Edit". */
    reviewReadOnly: string;
  }
}

interface StartedReview {
  type: string;
  title: string;
  /** The number of a job, or the `dayKey` of a day's review. The default is the current job. */
  key?: string;
  /** The server's key of the item that the review is about. */
  riid?: string;
  /** The diary entry, if the review doesn't belong to the whole job. */
  ddid?: string;
}

/** Shows the answers as text, until the user taps "Edit". */
export function showReview({ type, title, key: jobOrDay, riid, ddid }: StartedReview): Promise<boolean> {
  const diaryEntryQuery = ddid ? { diary: 'true', ddid } : {};
  const query = { isJob: 'true', rp: jobOrDay, riid, ...diaryEntryQuery, submenu: type, settitle: title };
  return navigate.toPageWith(addQuery('review.html', query), () => {
    bb.set('reviewType', type);
    bb.set('reviewReadOnly', 'yes');
  });
}
