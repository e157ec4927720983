import { yieldToScreen } from '#device/timing';

/** For so many milliseconds, the work on a PDF may block the screen. */
const MAX_BLOCKING_TIME = 30;
let lastPause = 0;

export const shouldYield = (): boolean => performance.now() - lastPause > MAX_BLOCKING_TIME;

/** Pauses long work for a moment if it has blocked the screen for too long, so that the app reacts to taps. */
export async function yieldIfNeeded(): Promise<void> {
  if (!shouldYield()) return;
  await yieldToScreen();
  lastPause = performance.now();
}
