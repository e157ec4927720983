import { message } from './message';

/**
 * For something that a browser only allows right after a tap, such as the device's menu for sharing a file. If creating
 * the file has taken too long since the tap, the user is asked to tap once more. Returns undefined if they cancel.
 * `subject` names the file in the question.
 */
export async function retryAfterTap<T>(subject: string, title: string, open: () => Promise<T>): Promise<T | undefined> {
  try {
    return await open();
  } catch (error) {
    const isTapTooOld = (error as Error).name === 'NotAllowedError';
    if (!isTapTooOld) throw error;
    const isWanted = await message.askYesNo('%1 is ready.', { title, buttons: ['Share', 'Cancel'], params: subject });
    return isWanted ? open() : undefined;
  }
}
