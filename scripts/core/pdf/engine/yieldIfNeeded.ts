import { yieldToScreen } from '#device/timing';

const stretch = 30;
let rested = 0;

export const shouldYield = (): boolean => performance.now() - rested > stretch;

/** Lets the screen answer taps, if it has waited long enough. */
export async function yieldIfNeeded(): Promise<void> {
  if (!shouldYield()) return;
  await yieldToScreen();
  rested = performance.now();
}
