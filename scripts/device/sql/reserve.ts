import { openSync, type SyncFile } from '../fileAt';
import type { SpaceReserve } from './engine';

/** As much as a database's log holds before it is moved into the database, and as much again. */
const PIECES = 8;
const PIECE = 1_048_576;

/** Beside the databases in the app's private file system. */
async function withFile(work: (file: SyncFile) => void, name = 'reserve'): Promise<void> {
  const folder = await navigator.storage.getDirectory();
  const file = await openSync(await folder.getFileHandle(name, { create: true }));
  try {
    work(file);
  } finally {
    file.close();
  }
}

/** A file that says nothing: what it takes up is free as soon as it is emptied. Without it, a device does as it can. */
export const reserve: SpaceReserve = {
  async take() {
    // Written, not only made longer: a file system gives room to what is there.
    const piece = new Uint8Array(PIECE).fill(1);
    const add = (file: SyncFile) => {
      const at = file.getSize();
      if (at < PIECES * PIECE) file.write(piece, { at });
    };
    try {
      // Opened for each piece: a file that is open asks for more and more room at a time, and gets none of it.
      for (let count = 0; count < PIECES; count++) await withFile(add);
    } catch {
      // What there is has to do.
    }
  },
  release: () => withFile((file) => file.truncate(0)).catch(() => {}),
  isFree(size) {
    const tryOut = (file: SyncFile) => {
      try {
        file.truncate(size);
      } finally {
        file.truncate(0);
      }
    };
    return withFile(tryOut, 'trial').then(
      () => true,
      (error) => error.name !== 'QuotaExceededError',
    );
  },
};
