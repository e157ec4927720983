import type { Remcost } from '#database/rows';
import { remcost } from '#records/items/remcost';
import { isVoided } from '#records/items/voided';
import { reportSpecialTemplate } from '#templates/reports/sections/reportSpecialTemplate';
import type { ReportSection } from '../build/section';

/** The section "Special Items": the items that need special handling. */
export const special: ReportSection<Remcost[]> = {
  async load({ rp, settings }) {
    if (!rp || settings.inventactest === 'None') return undefined;
    const lines = await remcost.get({ rp, type: 'Furniture', reminvent: 'Y', special: 'Y' });
    const items = lines.filter((line) => !isVoided(line));
    return items.length ? items : undefined;
  },
  draw: (lines) => ({ reportSpecialDiv: reportSpecialTemplate(lines) }),
};
