export const pause = (milliseconds: number): Promise<void> =>
  new Promise((resolve) => setTimeout(resolve, milliseconds));

/** Stops waiting after so long and answers `late`; the work itself goes on. */
export function withTimeout<T>(milliseconds: number, work: Promise<T>, late: T): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<T>((resolve) => {
    timer = setTimeout(resolve, milliseconds, late);
  });
  return Promise.race([work, tooLate]).finally(() => clearTimeout(timer));
}

/** Lets the screen answer taps between two pieces of long work. */
export const yieldToScreen = (): Promise<void> => pause(0);

/** Long work is done in pieces that no finger notices. */
export async function processInBatches<T>(
  list: readonly T[],
  size: number,
  work: (piece: readonly T[]) => unknown,
): Promise<void> {
  for (let start = 0; start < list.length; start += size) {
    if (start) await yieldToScreen();
    await work(list.slice(start, start + size));
  }
}
