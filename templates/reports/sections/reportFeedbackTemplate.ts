import { reportFields } from '../reportFields';

export type Feedback = Record<'fbCurrentUser' | 'fbAppVersion' | 'fbAppPlatform' | 'fbAppDevice', string>;

export const reportFeedbackTemplate = (record: Feedback) =>
  reportFields([
    ['Current User', record.fbCurrentUser],
    ['App Version', record.fbAppVersion],
    ['App Platform', record.fbAppPlatform],
    ['Device', record.fbAppDevice],
  ]);
