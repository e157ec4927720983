import { device } from '#device/device';
import { current } from '#session/current';
import { type Feedback, reportFeedbackTemplate } from '#templates/reports/sections/reportFeedbackTemplate';
import type { Section } from '../build/section';

/** Who gives feedback about the app, and on what device. */
export const feedback: Section<Feedback> = {
  async load() {
    const { system, model } = await device.describe();
    return {
      fbCurrentUser: `${current.user.ccode} - ${current.user.cdesc}`,
      fbAppVersion: current.platform.version,
      fbAppPlatform: system || device.platform(),
      fbAppDevice: model,
    };
  },
  draw: (record) => ({ reportFeedbackDiv: reportFeedbackTemplate(record) }),
};
