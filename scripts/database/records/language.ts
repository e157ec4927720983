import { getDeviceLanguage, translateLoginPage } from '../../core/session/loginLanguage';
import { type BulkQuery, type ChangeSet, database } from '../database';
import type { Value } from './filter';
import { translatePage, translateSearch } from './pageTexts';
import { record } from './record';

const frame = record('Language', {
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
  getByMid: (id: Value) => frame.get([{ name: 'lid', op: 'key', val: id }]),
  deleteLanguages,
  translatePage,
  translateSearch,
  translateLoginPage,
  getDeviceLanguage,
};
