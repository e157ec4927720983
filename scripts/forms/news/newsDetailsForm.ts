import { createTextReader } from '#core/media/textReader';
import { diary } from '#records/diary/diary';
import { bb } from '#session/bb';

/** One news item in full; a step forward leads to an older one. */
export const newsDetailsForm = createTextReader('newsDetails', {
  first: () => Number(bb.get('newsID')),
  read: diary.getByTid,
  groups: async () => [
    await diary.get({ type: 'News' }, { fields: ['tableID'], order: ['dddateiso desc', 'ddtime desc'] }),
  ],
});
