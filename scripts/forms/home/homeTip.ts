import type { ReferenceData } from '#database/rows';
import { storage } from '#device/storage';
import { code } from '#records/codes/code';
import { dates } from '#session/formats/dates';

/**
 * The row ID of the stored tip, or an empty text if there is none. It is undefined until the home page opens, and only
 * changes when the page opens again, so that a refresh of the page doesn't replace the tip that the user is reading.
 */
let previousTipId: string | undefined;

/**
 * The first visit of a day shows the next tip, and stores its ID. All later visits on this day show the one after it.
 * After the last tip, the first one follows.
 */
export const homeTip = {
  loadPreviousTip(): void {
    previousTipId = storage.get('lastTipId') ?? '';
  },

  async get(): Promise<ReferenceData[]> {
    const previousId = previousTipId ?? '';
    const tips = await code.get({ type: 'Help', keyAction: 'HowTo' }, 'tableID');
    const previousIndex = tips.findIndex(({ tableID }) => String(tableID) === previousId);
    const tip = tips[(previousIndex + 1) % tips.length];
    if (!tip) return [];
    // A sync may load the tip before the home page is opened. The tip only counts as shown after that.
    const wasPageOpened = previousTipId !== undefined;
    const isNewDay = storage.get('lastTipDate') !== dates.toDefault();
    if (wasPageOpened && isNewDay) {
      storage.set('lastTipId', String(tip.tableID));
      storage.set('lastTipDate', dates.toDefault());
    }
    return [tip];
  },
};
