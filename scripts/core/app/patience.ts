/** Answers false when the work takes longer than this; it goes on all the same. */
export const inGoodTime = (work: Promise<boolean>, time: number): Promise<boolean> =>
  Promise.race([work, new Promise<false>((resolve) => setTimeout(resolve, time, false))]);
