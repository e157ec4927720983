import { type BulkQuery, type ChangeSet, database } from '#database/database';
import { getDeviceLanguage, translateLoginPage } from '#session/language/loginLanguage';
import type { FilterValue } from '../base/filter';
import { createRecordModule } from '../base/record';
import { translatePage, translateSearch } from './pageTexts';

const frame = createRecordModule('Language', {
  label: 'Language',
  key: 'rowid',
  filter: { mid: 'lid', type: 'ltype', english: 'l1' },
});

/** Prepares the deletes of a language refresh: every text, or those that the received ones replace. */
function deleteLanguages(changes: true | ChangeSet): BulkQuery {
  const db = database.getDb('code');
  if (changes === true) return { db, statements: [{ sql: 'DELETE FROM Language' }] };
  const replaced = (changes.Language ?? []).flatMap(({ rowid }) => rowid || []);
  return { db, statements: replaced.map((id) => ({ sql: 'DELETE FROM Language WHERE rowid = ?', values: [id] })) };
}

/** The office's translations of the interface texts. */
export const language = {
  ...frame,
  translateLoginPage,
  getDeviceLanguage,
  // Offered by name; the app itself has no caller.
  getByMid: (id: FilterValue) => frame.get([{ name: 'lid', op: 'key', val: id }]),
  deleteLanguages,
  translatePage,
  translateSearch,
};
