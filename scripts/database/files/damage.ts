import { SqlError, type SqlFile, sql } from '#device/sql/sql';
import { storage } from '#device/storage';

/*
 * A database file may be damaged, for example by a failing memory chip. Its user could then no longer sign in. So a new
 * file replaces it, with all rows that can still be read: "JO~2.db" replaces "JO.db". "~" doesn't occur in the file
 * names of users. A file that can't even be opened isn't deleted, because an expert may still be able to read it.
 */

const damagedKey = (file: string): string => `damaged-${file}`;

/** Returns "JO" for "JO.db" and "JO~2.db". */
const baseNameOf = (file: string): string => file.replace(/(~\d+)?\.db$/, '');

/** Returns 2 for "JO~2.db" and 1 for "JO.db". */
const fileNumberOf = (file: string): number => Number(/~(\d+)\.db$/.exec(file)?.[1] ?? 1);

export const isDamageError = (error: unknown): boolean => error instanceof SqlError && error.cause === 'damaged';

/**
 * Remembers that a file is damaged, so that it is replaced when it is opened the next time. Throws any other error
 * again.
 */
export function recordDamageOrThrow(file: string, error: unknown): void {
  if (!isDamageError(error)) throw error;
  storage.set(damagedKey(file), 'YES');
}

/** The steps by which a new database file replaces a damaged one. */
interface Steps {
  /** Creates the tables. */
  build(file: SqlFile): Promise<void>;
  /** Copies all rows that can still be read. */
  rescue(from: SqlFile, to: SqlFile): Promise<void>;
}

const replacedKey = (file: string): string => `replaced-${baseNameOf(file)}`;

/**
 * Whether the file was replaced and its user hasn't been told yet. Only returns true once. The file may already have
 * been replaced while a colleague was signing in.
 */
export function checkAndClearReplacedFlag(file: string): boolean {
  const isReplaced = !!storage.get(replacedKey(file));
  storage.remove(replacedKey(file));
  return isReplaced;
}

/**
 * Replaces a damaged database file by a new one with everything that can still be read, and returns the new file. The
 * old one is marked as damaged until the end. So if the app ends in between, this starts again.
 */
async function replaceDamagedFile(damagedFile: string, { build, rescue }: Steps): Promise<SqlFile> {
  // For example, "JO~2.db" replaces "JO.db".
  const newName = `${baseNameOf(damagedFile)}~${fileNumberOf(damagedFile) + 1}.db`;
  await sql.remove(newName);
  const newFile = await sql.open(newName);
  await build(newFile);
  // A file that can't even be opened isn't deleted, because an expert may still be able to read it.
  const oldFile = await sql.open(damagedFile).catch((error) => recordDamageOrThrow(damagedFile, error));
  if (oldFile) {
    await rescue(oldFile, newFile);
    await sql.remove(damagedFile);
  }
  // The user reads a notice when their database is opened the next time (`checkAndClearReplacedFlag`).
  storage.set(replacedKey(damagedFile), 'YES');
  storage.remove(damagedKey(damagedFile));
  return newFile;
}

/**
 * Opens the file of a database. If it is damaged, a new file with everything that can still be read replaces it. A file
 * that has replaced another one has a number, such as "JO~2.db", so the file with the highest number is opened.
 */
export async function openUndamaged(name: string, callbacks: Steps): Promise<SqlFile> {
  const files = (await sql.listFiles()).filter((file) => baseNameOf(file) === baseNameOf(name));
  const damagedFile = files.find((file) => storage.get(damagedKey(file)));
  if (damagedFile) return replaceDamagedFile(damagedFile, callbacks);
  const [newestFile = name] = files.sort((a, b) => fileNumberOf(b) - fileNumberOf(a));
  try {
    const file = await sql.open(newestFile);
    await callbacks.build(file);
    return file;
  } catch (error) {
    recordDamageOrThrow(newestFile, error);
    return replaceDamagedFile(newestFile, callbacks);
  }
}
