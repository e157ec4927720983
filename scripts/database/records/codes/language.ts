import { type BulkQuery, type ChangeSet, database } from '#database/database';
import { getDeviceLanguage, translateLoginPage } from '#session/language/loginLanguage';
import type { FilterValue } from '../base/filter';
import { createRecordModule } from '../base/record';
import { translatePage, translateSearch } from './pageTexts';

/** Reads and saves translations. `filter` has the keys by which they can be found, and their columns. */
const baseModule = createRecordModule('Language', {
  label: 'Language',
  key: 'rowid',
  filter: { mid: 'lid', type: 'ltype', english: 'l1' },
});

/** Prepares the deletion of the translations that are replaced by received ones. With `true`, all are deleted. */
function deleteLanguages(changes: true | ChangeSet): BulkQuery {
  const db = database.getDb('code');
  if (changes === true) return { db, statements: [{ sql: 'DELETE FROM Language' }] };
  const replacedIds = (changes.Language ?? []).flatMap(({ rowid }) => rowid || []);
  return { db, statements: replacedIds.map((id) => ({ sql: 'DELETE FROM Language WHERE rowid = ?', values: [id] })) };
}

/** The translations of the app's texts, which come from the office. */
export const language = {
  ...baseModule,
  translateLoginPage,
  getDeviceLanguage,
  // The app doesn't call these. They are available to others by name.
  getByMid: (id: FilterValue) => baseModule.get([{ name: 'lid', op: 'key', val: id }]),
  deleteLanguages,
  translatePage,
  translateSearch,
};
