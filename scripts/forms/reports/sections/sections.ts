import type { ReportSection } from '../build/section';
import { charges } from './charges';
import { checkSummary } from './checks';
import { diarySection, receipt } from './diary';
import { feedback } from './feedback';
import { inventory } from './inventory/inventory';
import { materials } from './materials';
import { object } from './object';
import { photos } from './photos';
import { review } from './review';
import { specialItems } from './special';
import { timesheeting } from './timesheeting';

/**
 * The office uses these names in the parameters of a report. If two sections are shown in the same element of the page,
 * they are shown in this order.
 */
export const sections = {
  inventory,
  object,
  checksummary: checkSummary,
  materials,
  special: specialItems,
  receipt,
  diary: diarySection,
  charges,
  photos,
  review,
  timesheeting,
  feedback,
} satisfies Record<string, ReportSection>;
