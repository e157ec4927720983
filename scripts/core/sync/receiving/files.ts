import { database } from '#database/database';
import { storage } from '#device/storage';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';

/** Puts files together that came in pieces; the pieces of one follow each other. */
export function joinFileChunks(pieces: readonly ReceivedRow[] = []): ReceivedRow[] {
  const files: ReceivedRow[] = [];
  for (const { FileName, Data, Encoding } of pieces) {
    const last = files.at(-1);
    if (last && last.fifilename === FileName) {
      Object.assign(last, { fidata: `${last.fidata}${Data}`, fiencoding: Encoding });
    } else {
      files.push({ fifilename: FileName ?? '', fidata: Data ?? '', fiencoding: Encoding ?? '' });
    }
  }
  return files;
}

const isLogo = ({ fifilename, fidata }: ReceivedRow): boolean => !!fidata && /^logo/i.test(String(fifilename ?? ''));

/** Every user of the device gets the logos with his first login. */
export function storeLogos(run: SyncRun, files: readonly ReceivedRow[]): void {
  const logos = files.filter(isLogo);
  if (!logos.length && run.kind !== 'CodeSync_ALL') return;
  try {
    storage.set('tavuLogoList', JSON.stringify(logos));
  } catch {
    // No room beside the database: the next download tries again.
  }
}

/** Without the files that are here already: a logo takes the place of the old one, others stand beside each other. */
export async function selectNewFiles(run: SyncRun, files: readonly ReceivedRow[]): Promise<ReceivedRow[]> {
  const fresh: ReceivedRow[] = [];
  for (const file of files.filter(({ fidata }) => fidata)) {
    const [stored] = await database.q({
      table: 'File',
      fields: ['tableID', 'fidata'],
      conditions: [
        { name: 'fifilename', op: 'key', val: file.fifilename },
        ...(run.kind === 'CodeSync_ALL' ? [] : [{ name: 'fidata', op: 'key', val: file.fidata } as const]),
      ],
      db: run.db,
    });
    if (stored?.fidata !== file.fidata) fresh.push({ ...file, tableID: stored?.tableID ?? null });
  }
  return fresh;
}
