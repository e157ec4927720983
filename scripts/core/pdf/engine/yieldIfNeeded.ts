import { yieldToScreen } from '#device/timing';

/** In milliseconds. */
const MAX_BLOCKING_TIME = 30;
let lastPause = 0;

export const shouldYield = (): boolean => performance.now() - lastPause > MAX_BLOCKING_TIME;

/** Long work on a PDF has to call this often, so that the app reacts to taps. */
export async function yieldIfNeeded(): Promise<void> {
  if (!shouldYield()) return;
  await yieldToScreen();
  lastPause = performance.now();
}
