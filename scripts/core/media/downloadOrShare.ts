import { retryAfterTap } from '#core/view/dialogs/retryAfterTap';
import { folders } from '#device/folders';

/**
 * Gives the user a file for use in other apps: as a download, or through the share sheet of an iPhone. Returns false if
 * they have cancelled.
 */
export const downloadOrShare = async (name: string, content: Blob): Promise<boolean> =>
  !!(await retryAfterTap(name, 'Export', () => folders.downloadOrShare(name, content)));
