import { barcode } from '#core/toolkit/barcode/barcode';
import { modals } from '#core/view/layers/modals';
import type { Visit } from '#core/view/pages/visit';

/**
 * Gives a page the scans while no window covers it. Beneath one it still takes them, to drop them: the scanner's Enter
 * would press whichever button has the focus.
 */
export const takeScans = (visit: Visit, scan: (code: string) => unknown): void =>
  barcode.enable(visit, { scan: (code) => (modals.isOpen() ? undefined : scan(code)) });
