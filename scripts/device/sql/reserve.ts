import { openSyncAccessHandle, type SyncAccessHandle } from '../fileAt';
import type { SpaceReserve } from './engine';

/** In bytes. */
const PART_SIZE = 1_048_576;
/** SQLite moves its log into the database when the log has about 4 MB. The reserve is twice as large. */
const PART_COUNT = 8;

async function withFile(work: (file: SyncAccessHandle) => void, name = 'reserve'): Promise<void> {
  const folder = await navigator.storage.getDirectory();
  const file = await openSyncAccessHandle(await folder.getFileHandle(name, { create: true }));
  try {
    work(file);
  } finally {
    file.close();
  }
}

/**
 * The reserve is a file without useful content. When it is emptied, the database can use its storage. If the file can't
 * be created, the app works without a reserve.
 */
export const reserve: SpaceReserve = {
  async take() {
    // Write bytes instead of only making the file longer. Otherwise the file system may not give it any storage.
    const part = new Uint8Array(PART_SIZE).fill(1);
    const addPart = (file: SyncAccessHandle) => {
      const at = file.getSize();
      if (at < PART_COUNT * PART_SIZE) file.write(part, { at });
    };
    try {
      // Open the file again for each part. For a file that stays open, the browser requests larger and larger amounts
      // of storage, which fails on a device that is nearly full.
      for (let count = 0; count < PART_COUNT; count++) await withFile(addPart);
    } catch {
      // The reserve stays smaller.
    }
  },
  release: () => withFile((file) => file.truncate(0)).catch(() => {}),
  hasFreeSpace(size) {
    const tryToGrow = (file: SyncAccessHandle) => {
      try {
        file.truncate(size);
      } finally {
        file.truncate(0);
      }
    };
    return withFile(tryToGrow, 'trial').then(
      () => true,
      (error) => error.name !== 'QuotaExceededError',
    );
  },
};
