import { withFreshTap } from '#core/view/layers/freshTap';
import { folders } from '#device/folders';

/** Puts a file where the user finds it with other apps. Answers whether it went. */
export const handOver = async (name: string, content: Blob): Promise<boolean> =>
  !!(await withFreshTap(name, 'Export', () => folders.handOver(name, content)));
