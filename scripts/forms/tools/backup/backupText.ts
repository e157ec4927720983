import { type Db, database, type ExportedData } from '#database/database';
import { json } from '#libs/json';
import { getUserCodes } from '#session/access/userData';
import { varcheck } from '#values/varcheck';
import { isPasswordSetting } from '../settings/settingsList';

/** The browser can keep the parts on disk. With its photos, a backup is too large for one string. */
export interface BackupText {
  parts: Blob[];
  /** The number of characters. */
  length: number;
}

/**
 * Matches characters that would be damaged when a backup is uploaded as XML: "&", because the server would decode
 * "&lt;" to "<", the halves of emojis, because a chunk of the upload may end between them, and characters that XML
 * doesn't allow.
 */
const UNSAFE_CHARACTERS = /[&\ud800-\udfff\ufeff\ufffe\uffff]/g;

const escapeForUpload = (text: string): string =>
  text.replace(UNSAFE_CHARACTERS, (character) => {
    const hexCode = character.charCodeAt(0).toString(16).padStart(4, '0');
    return `\\u${hexCode}`;
  });

/** Writes the JSON text `{"<name>":["<table>",[rows],"<table>",[rows],…]}`. */
export async function writeBackup(name: string, db: Db): Promise<BackupText> {
  const backup: BackupText = { parts: [], length: 0 };
  const append = (plainText: string) => {
    const text = escapeForUpload(plainText);
    backup.parts.push(new Blob([text]));
    backup.length += text.length;
  };
  // The database has the settings of the last user of this device. The settings of each user are also stored
  // separately, so export those of the user to whom the backup belongs.
  const userSettings = new Map(getUserCodes(name).map(({ rowid: key, cvalue: value }) => [key, value]));
  let currentTable = '';
  let comma = '';
  append(`{${JSON.stringify(name)}:[`);
  await database.exportInBatches(db, (table, rows) => {
    if (table !== currentTable) {
      append(`${currentTable && '],'}"${table}",[`);
      currentTable = table;
      comma = '';
    }
    const exportedRows = rows.flatMap((row): object[] => {
      const isSetting = row.ctype === 'Setting';
      if (!isSetting) return [row];
      const { ccode: settingName, rowid: key, cvalue: value } = row;
      if (isPasswordSetting(String(settingName))) return [];
      return [{ ...row, cvalue: userSettings.get(String(key)) ?? value }];
    });
    if (!exportedRows.length) return;
    append(comma + JSON.stringify(exportedRows).slice(1, -1));
    comma = ',';
  });
  append(']]}');
  return backup;
}

export async function* splitIntoChunks(parts: readonly Blob[], size: number): AsyncGenerator<string> {
  let rest = '';
  for (const part of parts) {
    rest += await part.text();
    for (; rest.length >= size; rest = rest.slice(size)) yield rest.slice(0, size);
  }
  if (rest) yield rest;
}

const isRow = (value: unknown): boolean => varcheck.getType(value) === 'object';

const isExportedData = (data: unknown): data is ExportedData =>
  Array.isArray(data) &&
  data.length > 0 &&
  data.length % 2 === 0 &&
  data.every((entry, index) => {
    const isRowsEntry = index % 2 === 1;
    return isRowsEntry ? Array.isArray(entry) && entry.every(isRow) : Object.hasOwn(database.blank(), String(entry));
  });

/** Returns undefined if the text is incomplete, or if it isn't a backup. */
export function parseBackup(text: string): { name: string; data: ExportedData } | undefined {
  const [member, ...otherMembers] = Object.entries(varcheck.isJSON(json.prepare(text)) || {});
  if (!member || otherMembers.length) return undefined;
  const [name, data] = member;
  return isExportedData(data) ? { name, data } : undefined;
}
