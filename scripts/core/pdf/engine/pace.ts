import { breathe } from '#device/breathe';

const stretch = 30;
let rested = 0;

export const isTired = (): boolean => performance.now() - rested > stretch;

/** Lets the screen answer taps, if it has waited long enough. */
export async function pace(): Promise<void> {
  if (!isTired()) return;
  await breathe();
  rested = performance.now();
}
