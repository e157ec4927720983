import type { JobLine } from '#database/rows';
import { remcost } from '#records/items/remcost';
import { isVoided } from '#records/items/voided';
import { reportSpecialTemplate } from '#templates/reports/sections/reportSpecialTemplate';
import type { ReportSection } from '../build/section';

export const specialItems: ReportSection<JobLine[]> = {
  async load({ rp, settings }) {
    if (!rp || settings.inventactest === 'None') return undefined;
    const allItems = await remcost.get({ rp, type: 'Furniture', reminvent: 'Y', special: 'Y' });
    const items = allItems.filter((item) => !isVoided(item));
    return items.length ? items : undefined;
  },
  draw: (lines) => ({ reportSpecialDiv: reportSpecialTemplate(lines) }),
};
