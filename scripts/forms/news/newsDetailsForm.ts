import { createTextReader } from '#core/media/textReader';
import { diary } from '#records/diary/diary';
import { bb } from '#session/bb';

/** The page that shows a single news entry of the office. "Next" opens an older entry. */
export const newsDetailsForm = createTextReader('newsDetails', {
  getFirstId: () => Number(bb.get('newsID')),
  read: diary.getByTid,
  readGroups: async () => [
    await diary.get({ type: 'News' }, { fields: ['tableID'], order: ['dddateiso desc', 'ddtime desc'] }),
  ],
});
