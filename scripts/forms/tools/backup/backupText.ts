import { type Db, database, type ExportedData } from '#database/database';
import { json } from '#libs/json';
import { getUserCodes } from '#session/access/userData';
import { varcheck } from '#values/varcheck';
import { isPasswordSetting } from '../settings/settingsList';

/** A backup's text in parts, which the browser may keep on disk: with its photos it is too large for one text. */
export interface BackupText {
  parts: Blob[];
  /** In characters. */
  length: number;
}

/** Half a pair at the end of a chunk, what XML can't carry, and "&lt;" in a text would not survive the way to the office. */
const spelledOut = (text: string): string =>
  text.replace(
    /[&\ud800-\udfff\ufeff\ufffe\uffff]/g,
    (unit) => `\\u${unit.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );

/** `{"<name>":["<table>",[rows],"<table>",[rows],…]}` */
export async function writeBackup(name: string, db: Db): Promise<BackupText> {
  const backup: BackupText = { parts: [], length: 0 };
  const add = (plain: string) => {
    const text = spelledOut(plain);
    backup.parts.push(new Blob([text]));
    backup.length += text.length;
  };
  // Whoever signed in after him has put his own settings in their place.
  const own = new Map(getUserCodes(name).map(({ rowid, cvalue }) => [rowid, cvalue]));
  let last = '';
  let comma = '';
  add(`{${JSON.stringify(name)}:[`);
  await database.exportInBatches(db, (table, rows) => {
    if (table !== last) {
      add(`${last && '],'}"${table}",[`);
      [last, comma] = [table, ''];
    }
    const kept = rows.flatMap((row): object[] => {
      if (row.ctype !== 'Setting') return [row];
      return isPasswordSetting(String(row.ccode)) ? [] : [{ ...row, cvalue: own.get(String(row.rowid)) ?? row.cvalue }];
    });
    if (!kept.length) return;
    add(comma + JSON.stringify(kept).slice(1, -1));
    comma = ',';
  });
  add(']]}');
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

const isRow = (row: unknown): boolean => varcheck.getType(row) === 'object';

const isExport = (data: unknown): data is ExportedData =>
  Array.isArray(data) &&
  data.length > 0 &&
  data.length % 2 === 0 &&
  data.every((entry, place) =>
    place % 2 ? Array.isArray(entry) && entry.every(isRow) : Object.hasOwn(database.blank(), String(entry)),
  );

/** Nothing for a text that is cut off, or is anything but the backup of one database. */
export function parseBackup(text: string): { name: string; data: ExportedData } | undefined {
  const [member, ...others] = Object.entries(varcheck.isJSON(json.prepare(text)) || {});
  return member && !others.length && isExport(member[1]) ? { name: member[0], data: member[1] } : undefined;
}
