import { database } from '#database/database';
import { storage } from '#device/storage';
import { isReferenceDataDownload } from '../run/kinds';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';

/** The chunks of a file follow each other. */
export function joinFileChunks(chunks: readonly ReceivedRow[] = []): ReceivedRow[] {
  const files: ReceivedRow[] = [];
  for (const { FileName: name, Data: content, Encoding: encoding } of chunks) {
    const previousFile = files.at(-1);
    const continuesPreviousFile = previousFile && previousFile.fifilename === name;
    if (continuesPreviousFile) {
      Object.assign(previousFile, { fidata: `${previousFile.fidata}${content}`, fiencoding: encoding });
    } else {
      files.push({ fifilename: name ?? '', fidata: content ?? '', fiencoding: encoding ?? '' });
    }
  }
  return files;
}

const isLogo = ({ fifilename: name, fidata: content }: ReceivedRow): boolean =>
  !!content && /^logo/i.test(String(name ?? ''));

/**
 * Stores the company's logos outside the database, so that every user of the device gets them when they first sign in.
 * If a full download of the reference data contains no logos, the stored logos are deleted.
 */
export function storeLogos(run: SyncRun, files: readonly ReceivedRow[]): void {
  const logos = files.filter(isLogo);
  if (!logos.length && !isReferenceDataDownload(run.kind)) return;
  try {
    storage.set('tavuLogoList', JSON.stringify(logos));
  } catch {
    // The storage is full. The next download tries again.
  }
}

/**
 * In a full download of the reference data, a file such as the company's logo replaces the stored file with the same
 * name. Otherwise, both files are kept if their contents differ.
 */
export async function selectNewFiles(run: SyncRun, files: readonly ReceivedRow[]): Promise<ReceivedRow[]> {
  const newFiles: ReceivedRow[] = [];
  for (const file of files) {
    const { fifilename: name, fidata: content } = file;
    if (!content) continue;
    const hasSameName = { name: 'fifilename', op: 'key', val: name } as const;
    const hasSameContent = { name: 'fidata', op: 'key', val: content } as const;
    const [storedFile] = await database.q({
      table: 'File',
      fields: ['tableID', 'fidata'],
      conditions: isReferenceDataDownload(run.kind) ? [hasSameName] : [hasSameName, hasSameContent],
      db: run.db,
    });
    if (storedFile?.fidata !== content) newFiles.push({ ...file, tableID: storedFile?.tableID ?? null });
  }
  return newFiles;
}
