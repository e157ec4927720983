import { createTextReader } from '#core/media/textReader';
import { DataSource } from '#core/view/lists/dataSource';
import { code } from '#records/codes/code';
import { bb } from '#session/bb';
import { helpListOptions } from './helpEntries';

/** The user can page through the articles of a section. */
async function readSections() {
  const articles = new DataSource(helpListOptions);
  await articles.load(code.get({ type: 'Help', keyAction: 'Overview' }));
  return articles.groups.map(({ rows }) => rows);
}

export const helpDetailsForm = createTextReader('helpDetails', {
  getFirstId: () => Number(bb.get('helpID')),
  read: code.getByTid,
  readGroups: readSections,
});
