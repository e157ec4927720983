import { database } from '#database/database';
import { storage } from '#device/storage';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';

/** Joins files that the office has sent in several chunks. The chunks of a file follow each other. */
export function joinFileChunks(chunks: readonly ReceivedRow[] = []): ReceivedRow[] {
  const files: ReceivedRow[] = [];
  for (const { FileName, Data, Encoding } of chunks) {
    const previousFile = files.at(-1);
    if (previousFile && previousFile.fifilename === FileName) {
      Object.assign(previousFile, { fidata: `${previousFile.fidata}${Data}`, fiencoding: Encoding });
    } else {
      files.push({ fifilename: FileName ?? '', fidata: Data ?? '', fiencoding: Encoding ?? '' });
    }
  }
  return files;
}

const isLogo = ({ fifilename, fidata }: ReceivedRow): boolean => !!fidata && /^logo/i.test(String(fifilename ?? ''));

/**
 * Stores the company's logos beside the database, so that every user of the device gets them when they first sign in. A
 * download of all codes without logos deletes the stored ones.
 */
export function storeLogos(run: SyncRun, files: readonly ReceivedRow[]): void {
  const logos = files.filter(isLogo);
  if (!logos.length && run.kind !== 'CodeSync_ALL') return;
  try {
    storage.set('tavuLogoList', JSON.stringify(logos));
  } catch {
    // The storage is full. The next download tries again.
  }
}

/**
 * Returns the received files that this device doesn't have yet. With a download of all codes, a file replaces the
 * stored one with the same name, such as an old logo. Otherwise, both files are kept if their contents differ.
 */
export async function selectNewFiles(run: SyncRun, files: readonly ReceivedRow[]): Promise<ReceivedRow[]> {
  const newFiles: ReceivedRow[] = [];
  for (const file of files.filter(({ fidata }) => fidata)) {
    const [storedFile] = await database.q({
      table: 'File',
      fields: ['tableID', 'fidata'],
      conditions: [
        { name: 'fifilename', op: 'key', val: file.fifilename },
        ...(run.kind === 'CodeSync_ALL' ? [] : [{ name: 'fidata', op: 'key', val: file.fidata } as const]),
      ],
      db: run.db,
    });
    if (storedFile?.fidata !== file.fidata) newFiles.push({ ...file, tableID: storedFile?.tableID ?? null });
  }
  return newFiles;
}
