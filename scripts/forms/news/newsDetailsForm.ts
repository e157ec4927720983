/*
 * Sets up a text reader that starts at the diary entry stored as newsID, with the news as a single
 * group, newest first.
 */
import { createTextReader } from '#core/media/textReader';
import { diary } from '#records/diary/diary';
import { bb } from '#session/bb';

export const newsDetailsForm = createTextReader('newsDetails', {
  getFirstId: () => Number(bb.get('newsID')),
  read: diary.getByTid,
  readGroups: async () => [
    await diary.get({ type: 'News' }, { fields: ['tableID'], order: ['dddateiso desc', 'ddtime desc'] }),
  ],
});
