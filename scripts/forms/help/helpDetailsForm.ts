import { createTextReader } from '#core/media/textReader';
import { DataSource } from '#core/view/lists/dataSource';
import { code } from '#records/codes/code';
import { bb } from '#session/bb';
import { helpListOptions } from './helpEntries';

/** Returns the articles of each section, in the order of the list. The user can page through those of a section. */
async function readSections() {
  const articles = new DataSource(helpListOptions);
  await articles.load(code.get({ type: 'Help', keyAction: 'Overview' }));
  return articles.groups.map(({ rows }) => rows);
}

/** The page that shows one article of the help. */
export const helpDetailsForm = createTextReader('helpDetails', {
  getFirstId: () => Number(bb.get('helpID')),
  read: code.getByTid,
  readGroups: readSections,
});
