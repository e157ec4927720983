import { createTextReader } from '#core/media/textReader';
import { DataSource } from '#core/view/lists/dataSource';
import { code } from '#records/codes/code';
import { bb } from '#session/bb';
import { helpListOptions } from './helpEntries';

async function groups() {
  const articles = new DataSource(helpListOptions);
  await articles.load(code.get({ type: 'Help', keyAction: 'Overview' }));
  return articles.groups.map(({ rows }) => rows);
}

/** One article in full, with steps within its section. */
export const helpDetailsForm = createTextReader('helpDetails', {
  first: () => Number(bb.get('helpID')),
  read: code.getByTid,
  groups,
});
