/** A camera that opens again within this time goes on with a series of scans. */
const SERIES = 3000;
/** A label that is missing from so many pictures in a row was taken away. */
const GONE = 10;

/** The camera opens again while the label just read is still before it, and would read it for as long as it is there. */
export function createRepeatFilter() {
  let last = { code: '', time: 0, missed: 0 };
  return {
    /** At each opening of the camera. Answers the code that was read just before, if any. */
    startSeries(now: number, isSingle = false): string {
      if (isSingle || now - last.time > SERIES) last.code = '';
      return last.code;
    },

    /** Of the codes in one picture, the nearest first, the one that counts as a new scan. */
    selectNewCode(codes: readonly string[], now: number): string | undefined {
      last.missed = codes.includes(last.code) ? 0 : last.missed + 1;
      if (last.missed >= GONE) last.code = '';
      const [nearest] = codes;
      if (!nearest || nearest === last.code) return undefined;
      last = { code: nearest, time: now, missed: 0 };
      return nearest;
    },
  };
}
