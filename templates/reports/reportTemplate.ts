import '#styles/work/reports.css';
import { html, nothing } from 'lit';
import { richText } from '#core/view/controls/richText';
import { type BlockId, layoutOf, type SectionPlace } from '#forms/reports/build/layout';
import type { LoadedReport } from '#forms/reports/build/loadReport';
import type { Blocks } from '#forms/reports/build/section';
import { translate } from '#session/language/translation';
import { reportJobFooterTemplate, type SignatureContent } from './reportJobFooterTemplate';
import { reportJobTemplate } from './reportJobTemplate';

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

const listIdOf = (id: BlockId): string => (id === 'reportCheckSummaryDiv' ? 'reportCheckListSum' : id.slice(0, -3));

/** The whole report, for the screen and for paper: they differ in the blocks and signatures handed in. */
export function reportTemplate(built: LoadedReport, drawn: readonly Blocks[], signing: SignatureContent) {
  const { report, paragraphs, logo } = built;
  const { settings, job } = report;
  const contentOf = (id: BlockId) =>
    drawn.flatMap((blocks) => (blocks[id] && blocks[id] !== nothing ? [blocks[id]] : []));
  /** A paragraph of the office takes the place of what its element would hold. */
  const filled = (id: string, own: unknown = nothing) => (paragraphs.has(id) ? richText(paragraphs.get(id)!) : own);
  const holder = (id: string, isShown: unknown, own?: unknown) =>
    html`<div id=${id} ?hidden=${!isShown}>${isShown ? filled(id, own) : nothing}</div>`;
  const has = (part: string) => ['Both', part].includes(settings.headerfooter || 'Both');

  function block(id: BlockId, listId = listIdOf(id)) {
    const content = contentOf(id);
    const title = headings[id];
    const heading = title && html`<h2 class="reportSection">${translate(title)}</h2>`;
    return holder(
      id,
      content.length,
      html`${heading}<div id=${listId} class="reportList">${filled(listId, content)}</div>`,
    );
  }

  function draw(place: SectionPlace) {
    if (typeof place !== 'string') return block(place.id, place.listId);
    switch (place) {
      case 'reportLogo':
        return holder(place, logo, html`<img id="reportLogoImage" src=${logo} alt="">`);
      case 'TavuReportHeader':
        return holder(place, has('Header'));
      case 'reportTitle':
        return html`<h1 id=${place} class="reportTitle">${filled(place, translate(settings.rptitle ?? ''))}</h1>`;
      case 'reportSubTitle':
        return holder(place, settings.subtitle, translate(settings.subtitle ?? ''));
      case 'reportJob': {
        const isShown = job && built.hasJobBlock && !contentOf('reportFeedbackDiv').length;
        return holder(
          place,
          isShown,
          job && html`${reportJobTemplate(job, report)}${holder('TavuReportOpening', true)}`,
        );
      }
      case 'reportJobFooter':
        return holder(place, true, reportJobFooterTemplate(settings, filled('TavuReportClosing'), signing));
      case 'TavuReportFooter':
        return holder(place, has('Footer'));
      default:
        return block(place);
    }
  }

  return html`<div id="divReportPrint" class="reportPaper ${built.style.addOn}">${layoutOf(settings).map(draw)}</div>`;
}
