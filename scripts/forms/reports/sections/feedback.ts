import { device } from '#device/device';
import { current } from '#session/current';
import { type ReportField, reportFields } from '#templates/reports/reportFields';
import type { ReportSection } from '../build/section';

export const feedback: ReportSection<ReportField[]> = {
  async load() {
    const { system, model } = await device.describe();
    return [
      ['Current User', `${current.user.ccode} - ${current.user.cdesc}`],
      ['App Version', current.platform.version],
      ['App Platform', system || device.platform()],
      ['Device', model],
    ];
  },
  draw: (fields) => ({ reportFeedbackDiv: reportFields(fields) }),
};
