import type { Code } from '#database/rows';
import { storage } from '#device/storage';
import { code } from '#records/codes/code';
import { dates } from '#session/formats/dates';

/**
 * The row id of the tip before this visit's: read once a visit, so that a refresh leaves the tip on screen as it is.
 * None before the first visit: a sync may fill the page before anybody sees it.
 */
let reference: string | undefined;

/** The tip of the day: all of them in turn, the next one each day. */
export const homeTip = {
  startVisit(): void {
    reference = storage.get('lastTipId') ?? '';
  },

  /** One tip, or none while the office has written none. */
  async get(): Promise<Code[]> {
    const before = reference ?? '';
    const tips = await code.get({ type: 'Help', keyAction: 'HowTo' }, 'tableID');
    const last = tips.findIndex(({ tableID }) => String(tableID) === before);
    const tip = tips[(last + 1) % tips.length];
    if (!tip) return [];
    if (reference !== undefined && storage.get('lastTipDate') !== dates.toDefault()) {
      storage.set('lastTipId', String(tip.tableID));
      storage.set('lastTipDate', dates.toDefault());
    }
    return [tip];
  },
};
