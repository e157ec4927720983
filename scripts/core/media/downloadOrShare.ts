import { retryAfterTap } from '#core/view/dialogs/retryAfterTap';
import { folders } from '#device/folders';

/** Returns false if the user has cancelled. */
export const downloadOrShare = async (name: string, content: Blob): Promise<boolean> =>
  !!(await retryAfterTap(name, 'Export', () => folders.downloadOrShare(name, content)));
