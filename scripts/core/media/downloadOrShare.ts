import { retryAfterTap } from '#core/view/dialogs/retryAfterTap';
import { folders } from '#device/folders';

/** Puts a file where the user finds it with other apps. Answers whether it went. */
export const downloadOrShare = async (name: string, content: Blob): Promise<boolean> =>
  !!(await retryAfterTap(name, 'Export', () => folders.downloadOrShare(name, content)));
