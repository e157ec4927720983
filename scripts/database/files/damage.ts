import { SqlError, type SqlFile, sql } from '#device/sql/sql';
import { storage } from '#device/storage';

/*
 * A damaged file would lock its user out for good, so a new one takes its place: "JO.db", then "JO~2.db". No user's
 * name gives such a name. A file that can't be opened at all is kept, in case somebody else can read it.
 */

const markOf = (file: string): string => `damaged-${file}`;

const stemOf = (file: string): string => file.replace(/(~\d+)?\.db$/, '');

const numberOf = (file: string): number => Number(/~(\d+)\.db$/.exec(file)?.[1] ?? 1);

export const isDamageError = (error: unknown): boolean => error instanceof SqlError && error.cause === 'damaged';

/** Remembers a file that turns out to be damaged until it is opened the next time; any other error is thrown again. */
export function recordDamageOrThrow(file: string, error: unknown): void {
  if (!isDamageError(error)) throw error;
  storage.set(markOf(file), 'YES');
}

interface Steps {
  build(file: SqlFile): Promise<void>;
  /** Brings over what can still be read. */
  rescue(from: SqlFile, to: SqlFile): Promise<void>;
}

const replacedMark = (file: string): string => `replaced-${stemOf(file)}`;

/** Whether its user has yet to read that a damaged file was replaced: a colleague's login may have opened it before. */
export function takeReplacedMark(file: string): boolean {
  const isNew = !!storage.get(replacedMark(file));
  storage.remove(replacedMark(file));
  return isNew;
}

/** An app that is stopped on the way begins anew: the mark goes last. */
async function replace(broken: string, { build, rescue }: Steps): Promise<SqlFile> {
  const next = `${stemOf(broken)}~${numberOf(broken) + 1}.db`;
  await sql.remove(next);
  const file = await sql.open(next);
  await build(file);
  const old = await sql.open(broken).catch((error) => recordDamageOrThrow(broken, error));
  if (old) {
    await rescue(old, file);
    await sql.remove(broken);
  }
  storage.set(replacedMark(broken), 'YES');
  storage.remove(markOf(broken));
  return file;
}

/** Opens the newest file of a database, or the one that takes its place. */
export async function openUndamaged(name: string, steps: Steps): Promise<SqlFile> {
  const files = (await sql.listFiles()).filter((file) => stemOf(file) === stemOf(name));
  const broken = files.find((file) => storage.get(markOf(file)));
  if (broken) return replace(broken, steps);
  const [newest = name] = files.sort((a, b) => numberOf(b) - numberOf(a));
  try {
    const file = await sql.open(newest);
    await steps.build(file);
    return file;
  } catch (error) {
    recordDamageOrThrow(newest, error);
    return replace(newest, steps);
  }
}
