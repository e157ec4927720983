import type { ReportSettings } from './settings';

/** From top to bottom. The office can use these IDs in its own texts, layouts and style sheets for reports. */
const defaultElementIds = [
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

type ElementId = (typeof defaultElementIds)[number];

export type BlockId = `${string}Div`;

/** An element that the office's layout has added to the page for the answers of one type of review. */
interface ReviewElement {
  id: BlockId;
  listId: string;
  type: string;
  hasHeader: boolean;
}

export type PageElement = ElementId | ReviewElement;

/** An entry is for example "review-Survey" or "review-Survey-noHeader". */
function parseReviewElement(entry: string): ReviewElement {
  const hasHeader = entry.indexOf('-noHeader') < 1;
  const name = hasHeader ? entry : entry.replace('-noHeader', '');
  return { id: `${name}Div`, listId: `reportReview${name}`, type: name.replace('review-', ''), hasHeader };
}

const splitList = (list: string): string[] =>
  [...new Set(list.split(',').map((entry) => entry.trim()))].filter(Boolean);

/**
 * The parameters contain for example "sections,charges,inventory;". The logo, the header, the titles and the footers
 * keep their usual positions, unless the list itself contains the logo or a footer.
 */
function parseSectionOrder(parameters: string): ElementId[] {
  const [, sectionList = ''] = /(?:^|;)sections,([^;]*)/.exec(parameters) ?? [];
  const sectionNames = splitList(sectionList);
  const orderedIds = sectionNames.flatMap((name) =>
    defaultElementIds.filter((id) => [`report${name}`, `report${name}div`].includes(id.toLowerCase())),
  );
  const hasOwnLogoOrFooter = sectionNames.some((name) => /logo|footer/.test(name));
  if (hasOwnLogoOrFooter) return orderedIds;
  const logoHeaderAndTitles = defaultElementIds.slice(0, 4);
  const footers = defaultElementIds.slice(-2);
  return [...new Set([...logoHeaderAndTitles, ...orderedIds, ...footers])];
}

/** The office can list the elements by their IDs (`rebuild`), or order the sections by their names. */
export function pageElementsOf({ rebuild, rpparams = '' }: ReportSettings): readonly PageElement[] {
  if (rebuild)
    return splitList(rebuild).map((entry) => defaultElementIds.find((id) => id === entry) ?? parseReviewElement(entry));
  const parameters = rpparams.toLowerCase();
  return parameters.includes('enforcesectionorder,yes') ? parseSectionOrder(parameters) : defaultElementIds;
}
