import type { ReportSettings } from './settings';

/** The office's paragraphs, layouts and style texts name these ids. */
const pageOrder = [
  'reportLogo',
  'TavuReportHeader',
  'reportTitle',
  'reportSubTitle',
  'reportJob',
  'reportFeedbackDiv',
  'reportChargesDiv',
  'reportDiaryDiv',
  'reportMaterialsDiv',
  'reportCheckSummaryDiv',
  'reportInventoryDiv',
  'reportInventorySummaryDiv',
  'reportObjectDiv',
  'reportSpecialDiv',
  'reportTimesheetingDiv',
  'reportPhotosDiv',
  'reportReviewDiv',
  'reportJobFooter',
  'TavuReportFooter',
] as const;

type PlaceId = (typeof pageOrder)[number];

/** A layout may name blocks of its own. */
export type BlockId = `${string}Div`;

interface ExtraReview {
  id: BlockId;
  listId: string;
  /** The review type whose answers stand here. */
  type: string;
  hasHeader: boolean;
}

export type SectionPlace = PlaceId | ExtraReview;

function extraReview(entry: string): ExtraReview {
  const hasHeader = entry.indexOf('-noHeader') < 1;
  const name = hasHeader ? entry : entry.replace('-noHeader', '');
  return { id: `${name}Div`, listId: `reportReview${name}`, type: name.replace('review-', ''), hasHeader };
}

const entries = (list: string): string[] => [...new Set(list.split(',').map((entry) => entry.trim()))].filter(Boolean);

function enforcedOrder(params: string): PlaceId[] {
  const names = entries(/(?:^|;)sections,([^;]*)/.exec(params)?.[1] ?? '');
  const named = names.flatMap((name) =>
    pageOrder.filter((id) => [`report${name}`, `report${name}div`].includes(id.toLowerCase())),
  );
  if (names.some((name) => /logo|footer/.test(name))) return named;
  return [...new Set([...pageOrder.slice(0, 4), ...named, ...pageOrder.slice(-2)])];
}

/** What stands on the page, from top to bottom. */
export function layoutOf({ rebuild, rpparams = '' }: ReportSettings): readonly SectionPlace[] {
  if (rebuild) return entries(rebuild).map((entry) => pageOrder.find((id) => id === entry) ?? extraReview(entry));
  const params = rpparams.toLowerCase();
  return params.includes('enforcesectionorder,yes') ? enforcedOrder(params) : pageOrder;
}
