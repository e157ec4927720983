import { message } from '#core/view/layers/message';
import { folders } from '#device/folders';

/** Puts a file where the user finds it with other apps. Answers whether it went. */
export async function handOver(name: string, content: Blob): Promise<boolean> {
  try {
    return await folders.handOver(name, content);
  } catch (error) {
    if ((error as Error).name !== 'NotAllowedError') throw error;
    // A share sheet opens only right after a tap, and this file took longer to make.
    const isWanted = await message.agrees('%1 is ready.', {
      title: 'Export',
      buttons: ['Share', 'Cancel'],
      params: name,
    });
    return isWanted && folders.handOver(name, content);
  }
}
