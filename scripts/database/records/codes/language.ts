import { type BulkQuery, type ChangeSet, database } from '#database/database';
import { getDeviceLanguage, translateLoginPage } from '#session/language/loginLanguage';
import type { FilterValue } from '../base/filter';
import { createRecordModule } from '../base/record';
import { translatePage, translateSearch } from './pageTexts';

const translationRecords = createRecordModule('Language', {
  label: 'Language',
  key: 'rowid',
  filter: { mid: 'lid', type: 'ltype', english: 'l1' },
});

/** Only returns the statements. */
function deleteLanguages(changes: true | ChangeSet): BulkQuery {
  const db = database.getDb('code');
  if (changes === true) return { db, statements: [{ sql: 'DELETE FROM Language' }] };
  const replacedKeys = (changes.Language ?? []).flatMap(({ rowid: serverKey }) => serverKey || []);
  return {
    db,
    statements: replacedKeys.map((key) => ({ sql: 'DELETE FROM Language WHERE rowid = ?', values: [key] })),
  };
}

/** The translations of the app's texts, which come from the server. */
export const language = {
  ...translationRecords,
  translateLoginPage,
  getDeviceLanguage,
  // The app doesn't use these functions yet. Keep them and their names.
  getByMid: (id: FilterValue) => translationRecords.get([{ name: 'lid', op: 'key', val: id }]),
  deleteLanguages,
  translatePage,
  translateSearch,
};
