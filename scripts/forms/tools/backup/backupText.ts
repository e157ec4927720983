import { type Db, database, type ExportedData } from '#database/database';
import { json } from '#libs/json';
import { getUserCodes } from '#session/access/userData';
import { varcheck } from '#values/varcheck';
import { isPasswordSetting } from '../settings/settingsList';

/**
 * The text of a backup, in parts that the browser can keep on disk. With its photos, it is too large for one string.
 */
export interface BackupText {
  parts: Blob[];
  /** The number of characters. */
  length: number;
}

/**
 * Replaces characters that would be damaged on the way to the office by their escape sequences in JSON: "&" becomes
 * "\u0026", because the office would read "&lt;" as "<". Halves of emojis are replaced because a chunk may end between
 * them, and the others because XML doesn't allow them.
 */
const escapeForTransfer = (text: string): string =>
  text.replace(
    /[&\ud800-\udfff\ufeff\ufffe\uffff]/g,
    (character) => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );

/**
 * Writes all rows of a database as JSON, for a backup: `{"<name>":["<table>",[rows],"<table>",[rows],…]}`. Leaves out
 * settings that hold passwords.
 */
export async function writeBackup(name: string, db: Db): Promise<BackupText> {
  const backup: BackupText = { parts: [], length: 0 };
  const append = (plainText: string) => {
    const text = escapeForTransfer(plainText);
    backup.parts.push(new Blob([text]));
    backup.length += text.length;
  };
  // The database holds the settings of the user who has signed in last. Those of this user were stored separately.
  const userSettings = new Map(getUserCodes(name).map(({ rowid, cvalue }) => [rowid, cvalue]));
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
      if (row.ctype !== 'Setting') return [row];
      if (isPasswordSetting(String(row.ccode))) return [];
      return [{ ...row, cvalue: userSettings.get(String(row.rowid)) ?? row.cvalue }];
    });
    if (!exportedRows.length) return;
    append(comma + JSON.stringify(exportedRows).slice(1, -1));
    comma = ',';
  });
  append(']]}');
  return backup;
}

/**
 * Joins the parts of a text and divides it again into chunks of this many characters. Only the last one may be shorter.
 */
export async function* splitIntoChunks(parts: readonly Blob[], size: number): AsyncGenerator<string> {
  let rest = '';
  for (const part of parts) {
    rest += await part.text();
    for (; rest.length >= size; rest = rest.slice(size)) yield rest.slice(0, size);
  }
  if (rest) yield rest;
}

const isRow = (value: unknown): boolean => varcheck.getType(value) === 'object';

/**
 * Whether the data of a backup is complete: the name of a table that the app knows, its rows, the next name and so on.
 */
const isExportedData = (data: unknown): data is ExportedData =>
  Array.isArray(data) &&
  data.length > 0 &&
  data.length % 2 === 0 &&
  data.every((entry, index) => {
    const isRowsEntry = index % 2 === 1;
    return isRowsEntry ? Array.isArray(entry) && entry.every(isRow) : Object.hasOwn(database.blank(), String(entry));
  });

/** Reads the text of a backup. Returns undefined if the text is incomplete or anything else than one backup. */
export function parseBackup(text: string): { name: string; data: ExportedData } | undefined {
  const [member, ...otherMembers] = Object.entries(varcheck.isJSON(json.prepare(text)) || {});
  if (!member || otherMembers.length) return undefined;
  const [name, data] = member;
  return isExportedData(data) ? { name, data } : undefined;
}
