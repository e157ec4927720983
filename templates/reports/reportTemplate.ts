import '#styles/work/reports.css';
import { html, nothing } from 'lit';
import { richText } from '#core/view/controls/richText';
import { type BlockId, type PageElement, pageElementsOf } from '#forms/reports/build/layout';
import type { LoadedReport } from '#forms/reports/build/loadReport';
import type { Blocks } from '#forms/reports/build/section';
import { translate } from '#session/language/translation';
import { reportJobFooterTemplate, type SignatureContent } from './reportJobFooterTemplate';
import { reportJobTemplate } from './reportJobTemplate';

/** The other sections draw their headings themselves. */
const headings: Partial<Record<BlockId, string>> = {
  reportFeedbackDiv: 'Feedback',
  reportChargesDiv: 'Charges',
  reportDiaryDiv: 'Diary',
  reportMaterialsDiv: 'Materials',
  reportCheckSummaryDiv: 'Checks',
  reportInventoryDiv: 'Inventory',
  reportInventorySummaryDiv: 'Inventory Summary',
  reportSpecialDiv: 'Special Items',
  reportTimesheetingDiv: 'Timesheet',
  reportPhotosDiv: 'Photos',
};

/** Returns "reportCharges" for "reportChargesDiv". */
const listIdOf = (id: BlockId): string => (id === 'reportCheckSummaryDiv' ? 'reportCheckListSum' : id.slice(0, -3));

export function reportTemplate(
  loadedReport: LoadedReport,
  drawnSections: readonly Blocks[],
  drawSignature: SignatureContent,
) {
  const { report, paragraphs, logo, hasJobSection, style } = loadedReport;
  const { settings, job } = report;
  const contentOf = (id: BlockId) =>
    drawnSections.map((blocks) => blocks[id]).filter((content) => content && content !== nothing);
  /** The office can replace the content of an element with a text of its own. */
  const textOrContent = (id: string, content: unknown = nothing) =>
    paragraphs.has(id) ? richText(paragraphs.get(id)!) : content;
  const element = (id: string, isVisible: unknown, content?: unknown) =>
    html`<div id=${id} ?hidden=${!isVisible}>${isVisible ? textOrContent(id, content) : nothing}</div>`;
  const hasPart = (part: 'Header' | 'Footer') => ['Both', part].includes(settings.headerfooter || 'Both');

  function section(id: BlockId, listId = listIdOf(id)) {
    const content = contentOf(id);
    const title = headings[id];
    const heading = title && html`<h2 class="reportSection">${translate(title)}</h2>`;
    return element(
      id,
      content.length,
      html`${heading}<div id=${listId} class="reportList">${textOrContent(listId, content)}</div>`,
    );
  }

  function draw(pageElement: PageElement) {
    if (typeof pageElement !== 'string') return section(pageElement.id, pageElement.listId);
    switch (pageElement) {
      case 'reportLogo':
        return element(pageElement, logo, html`<img id="reportLogoImage" src=${logo} alt="">`);
      case 'TavuReportHeader':
        return element(pageElement, hasPart('Header'));
      case 'reportTitle': {
        const title = translate(settings.rptitle ?? '');
        return html`<h1 id=${pageElement} class="reportTitle">${textOrContent(pageElement, title)}</h1>`;
      }
      case 'reportSubTitle':
        return element(pageElement, settings.subtitle, translate(settings.subtitle ?? ''));
      case 'reportJob': {
        const hasFeedback = contentOf('reportFeedbackDiv').length > 0;
        const isVisible = job && hasJobSection && !hasFeedback;
        return element(
          pageElement,
          isVisible,
          job && html`${reportJobTemplate(job, report)}${element('TavuReportOpening', true)}`,
        );
      }
      case 'reportJobFooter': {
        const closingText = textOrContent('TavuReportClosing');
        return element(pageElement, true, reportJobFooterTemplate(settings, closingText, drawSignature));
      }
      case 'TavuReportFooter':
        return element(pageElement, hasPart('Footer'));
      default:
        return section(pageElement);
    }
  }

  return html`<div id="divReportPrint" class="reportPaper ${style.defaultClassName}">${pageElementsOf(settings).map(draw)}</div>`;
}
