import { reader } from '#core/media/reader';
import { DataSource } from '#core/view/lists/dataSource';
import { code } from '#records/codes/code';
import { bb } from '#session/bb';
import { bySection } from './helpEntries';

async function groups() {
  const articles = new DataSource(bySection);
  await articles.load(code.get({ type: 'Help', keyAction: 'Overview' }));
  return articles.groups.map(({ rows }) => rows);
}

/** One article in full, with steps within its section. */
export const helpDetailsForm = reader('helpDetails', {
  first: () => Number(bb.get('helpID')),
  read: code.getByTid,
  groups,
});
