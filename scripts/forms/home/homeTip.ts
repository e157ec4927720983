import type { Code } from '#database/rows';
import { storage } from '#device/storage';
import { code } from '#records/codes/code';
import { dates } from '#session/formats/dates';

/**
 * The row ID of the tip that was shown last, or an empty text if there was none. It is read when the home page opens,
 * and then stays the same, so that a refresh doesn't replace the tip that the user is reading. It is undefined before
 * the page has been opened. A sync may already load the tip by then.
 */
let previousTipId: string | undefined;

/** The tip of the day. Each day has the next one, and after the last tip they start again. */
export const homeTip = {
  loadPreviousTip(): void {
    previousTipId = storage.get('lastTipId') ?? '';
  },

  /** Returns a list with the tip of the day. It is empty if the office has written no tips. */
  async get(): Promise<Code[]> {
    const tips = await code.get({ type: 'Help', keyAction: 'HowTo' }, 'tableID');
    const previousIndex = tips.findIndex(({ tableID }) => String(tableID) === (previousTipId ?? ''));
    const tip = tips[(previousIndex + 1) % tips.length];
    if (!tip) return [];
    if (previousTipId !== undefined && storage.get('lastTipDate') !== dates.toDefault()) {
      storage.set('lastTipId', String(tip.tableID));
      storage.set('lastTipDate', dates.toDefault());
    }
    return [tip];
  },
};
