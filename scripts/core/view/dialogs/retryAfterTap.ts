import { message } from './message';

/**
 * A share sheet opens only right after a tap. Where its content took longer to make, the user is asked for another one;
 * nothing is answered when he doesn't want it any more.
 */
export async function retryAfterTap<T>(what: string, title: string, open: () => Promise<T>): Promise<T | undefined> {
  try {
    return await open();
  } catch (error) {
    if ((error as Error).name !== 'NotAllowedError') throw error;
    const isWanted = await message.askYesNo('%1 is ready.', { title, buttons: ['Share', 'Cancel'], params: what });
    return isWanted ? open() : undefined;
  }
}
