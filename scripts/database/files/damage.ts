import { SqlError, type SqlFile, sql } from '#device/sql/sql';
import { storage } from '#device/storage';

/*
 * A database file may be damaged, for example by a failing memory chip. Its user could then no longer sign in. So a new
 * file replaces it, with all rows that can still be read: "JO~2.db" replaces "JO.db". "~" doesn't occur in the file
 * names of users. The old file is deleted, unless it can't even be opened, because an expert may still be able to read
 * it. So the file with the highest number is the present one.
 */

const damagedKey = (file: string): string => `damaged-${file}`;

const baseNameOf = (file: string): string => file.replace(/(~\d+)?\.db$/, '');

const fileNumberOf = (file: string): number => Number(/~(\d+)\.db$/.exec(file)?.[1] ?? 1);

export const isDamageError = (error: unknown): boolean => error instanceof SqlError && error.cause === 'damaged';

/** A damaged file is replaced when it is opened the next time. Any other error is thrown again. */
export function recordDamageOrThrow(file: string, error: unknown): void {
  if (!isDamageError(error)) throw error;
  storage.set(damagedKey(file), 'YES');
}

interface Steps {
  /** Creates the tables. */
  build(file: SqlFile): Promise<void>;
  rescue(from: SqlFile, to: SqlFile): Promise<void>;
}

const replacedKey = (file: string): string => `replaced-${baseNameOf(file)}`;

/**
 * Whether the user still has to be told that their file was replaced. This may have happened earlier, while a colleague
 * was signing in.
 */
export function checkAndClearReplacedFlag(file: string): boolean {
  const isReplaced = !!storage.get(replacedKey(file));
  storage.remove(replacedKey(file));
  return isReplaced;
}

/** The old file is marked as damaged until the end, so that this starts again if the app ends in between. */
async function replaceDamagedFile(damagedFile: string, { build, rescue }: Steps): Promise<SqlFile> {
  const newName = `${baseNameOf(damagedFile)}~${fileNumberOf(damagedFile) + 1}.db`;
  await sql.remove(newName);
  const newFile = await sql.open(newName);
  await build(newFile);
  const oldFile = await sql.open(damagedFile).catch((error) => recordDamageOrThrow(damagedFile, error));
  if (oldFile) {
    await rescue(oldFile, newFile);
    await sql.remove(damagedFile);
  }
  storage.set(replacedKey(damagedFile), 'YES');
  storage.remove(damagedKey(damagedFile));
  return newFile;
}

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
