import { effect } from '@preact/signals-core';

const SLICE = 10;

/**
 * Draws the first parts at once and the others in short slices, between which the app answers its user. Each part
 * follows the signals that it reads. Answers the operation that ends it all.
 */
export function drawInSlices(parts: (() => void)[], atOnce: number, done?: () => unknown): () => void {
  const stops: (() => void)[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  const go = (least: number) => {
    const end = performance.now() + SLICE;
    for (const part of parts.slice(stops.length)) {
      if (stops.length >= least && performance.now() > end) {
        timer = setTimeout(go, 0, 0);
        return;
      }
      stops.push(effect(part));
    }
    done?.();
  };
  go(atOnce);
  return () => {
    clearTimeout(timer);
    for (const stop of stops) stop();
  };
}
