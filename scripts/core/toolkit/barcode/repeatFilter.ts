/** In milliseconds. If the camera opens again within this time, the user is scanning several barcodes in a row. */
const SERIES_TIMEOUT = 3000;
/** If a barcode is missing from this number of camera frames in a row, it is no longer in front of the camera. */
const MAX_MISSING_FRAMES = 10;

/**
 * After each scan, the camera opens again for the next barcode. Without this filter, it would read the same barcode
 * again at once.
 */
export function createRepeatFilter() {
  let lastScan = { code: '', time: 0, framesSinceLastSeen: 0 };
  return {
    /**
     * Call this when the camera opens. Returns the last barcode if the user has just scanned it, otherwise an empty
     * text. With `isSingle`, the same barcode may be scanned again, for example for another field.
     */
    startSeries(now: number, isSingle = false): string {
      if (isSingle || now - lastScan.time > SERIES_TIMEOUT) lastScan.code = '';
      return lastScan.code;
    },

    /** `codes` are all barcodes in a camera frame. The first one is nearest to the middle. */
    selectNewCode(codes: readonly string[], now: number): string | undefined {
      lastScan.framesSinceLastSeen = codes.includes(lastScan.code) ? 0 : lastScan.framesSinceLastSeen + 1;
      if (lastScan.framesSinceLastSeen >= MAX_MISSING_FRAMES) lastScan.code = '';
      const [nearestCode] = codes;
      if (!nearestCode || nearestCode === lastScan.code) return undefined;
      lastScan = { code: nearestCode, time: now, framesSinceLastSeen: 0 };
      return nearestCode;
    },
  };
}
