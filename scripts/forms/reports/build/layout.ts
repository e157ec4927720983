import type { ReportSettings } from './settings';

/**
 * The ids of the elements of a report page, in their usual order from top to bottom. The office uses these ids in its
 * paragraphs, layouts and style sheets.
 */
const defaultOrder = [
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

type ElementId = (typeof defaultOrder)[number];

/** The id of an element that holds a section. The office's layout may add elements for single reviews. */
export type BlockId = `${string}Div`;

/** An element that the office's layout has added to the page for the answers of one type of review. */
interface ReviewElement {
  id: BlockId;
  listId: string;
  type: string;
  hasHeader: boolean;
}

export type PageElement = ElementId | ReviewElement;

/** Parses an entry of the office's layout such as "review-Survey" or "review-Survey-noHeader". */
function parseReviewElement(entry: string): ReviewElement {
  const hasHeader = entry.indexOf('-noHeader') < 1;
  const name = hasHeader ? entry : entry.replace('-noHeader', '');
  return { id: `${name}Div`, listId: `reportReview${name}`, type: name.replace('review-', ''), hasHeader };
}

const splitList = (list: string): string[] =>
  [...new Set(list.split(',').map((entry) => entry.trim()))].filter(Boolean);

/**
 * Returns the page elements in the order of the report's parameter "sections", for example
 * "sections,charges,inventory;". Logo, header, titles and footers keep their usual places, unless the parameter itself
 * names the logo or a footer.
 */
function parseSectionOrder(parameters: string): ElementId[] {
  const sectionNames = splitList(/(?:^|;)sections,([^;]*)/.exec(parameters)?.[1] ?? '');
  const orderedIds = sectionNames.flatMap((name) =>
    defaultOrder.filter((id) => [`report${name}`, `report${name}div`].includes(id.toLowerCase())),
  );
  if (sectionNames.some((name) => /logo|footer/.test(name))) return orderedIds;
  const top = defaultOrder.slice(0, 4);
  const bottom = defaultOrder.slice(-2);
  return [...new Set([...top, ...orderedIds, ...bottom])];
}

/**
 * Returns the elements of a report page from top to bottom. The office can list them by their ids in the parameter
 * "rebuild", or order the sections by their names. Otherwise the page has its usual order.
 */
export function pageElementsOf({ rebuild, rpparams = '' }: ReportSettings): readonly PageElement[] {
  if (rebuild)
    return splitList(rebuild).map((entry) => defaultOrder.find((id) => id === entry) ?? parseReviewElement(entry));
  const parameters = rpparams.toLowerCase();
  return parameters.includes('enforcesectionorder,yes') ? parseSectionOrder(parameters) : defaultOrder;
}
