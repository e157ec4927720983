import type { SignatureRequest } from '#core/media/signature';
import { createPrintCopy } from '#core/pdf/engine/layout/printCopy';
import type { PdfExportParams } from '#core/pdf/exportToPdf';
import { hashDocument } from '#core/pdf/hashDocument';
import { SIGNED_SUFFIX } from '#records/files/documentFingerprints';
import { bb } from '#session/bb';
import { reportTemplate } from '#templates/reports/reportTemplate';
import { digest } from '#values/text/digest';
import type { LoadedReport } from '../build/loadReport';
import { documentName, filedEntryId } from '../build/section';
import { hasReportName, type ReportSettings, reportedObjectNumber } from '../build/settings';
import { type SignatureBox, signatureBoxes, signatureRequest } from '../build/signatures';
import { printCss } from '../build/style';

/** A report as it stands on paper before anybody signs it. All but the body can be written down as it is. */
export interface ReportDocument {
  /** Stands for every word and picture. */
  mark: string;
  body: Element;
  settings: ReportSettings;
  requests: Partial<Record<SignatureBox['id'], SignatureRequest>>;
  params: Pick<PdfExportParams, 'styles' | 'desc' | 'rp' | 'ddid' | 'reference'>;
}

/** The prices and the goods: for them a paper is signed. What was paid since changes neither, but a receipt is for just that. */
const SIGNED_FOR = [
  '#reportChargesDiv tr:not(.paid, .due)',
  ...['Materials', 'CheckSummary', 'Inventory', 'InventorySummary', 'Special'].map(
    (name) => `#report${name}Div tbody tr:not(.reportGroup)`,
  ),
  '#reportObjectDiv',
].join();

/** A listing may be grouped in another way: then its lines are in another order, and name the room, not the destination. */
const textOf = (lines: Iterable<Element>): string =>
  Array.from(lines, ({ children }) =>
    Array.from(children, (cell, column) => (column && cell.matches('.place') ? '' : cell.textContent)).join('\t'),
  )
    .sort()
    .join('\n');

/** The report as it stands now, with its answers. The screen is not touched. */
export async function createReportDocument({ report, shown, style, ...built }: LoadedReport): Promise<ReportDocument> {
  const { settings } = report;
  // What was signed on a review's own screen has its PDF from there: this one goes on following the job.
  const isSigned = built.reviews.some((review) => review.isChanged && review.isSigned);
  const object = reportedObjectNumber(settings) && report.isWarehouseCall && bb.get('object');
  const params = {
    styles: [style.css, printCss(settings)],
    desc: documentName(report),
    rp: report.rp,
    ddid: filedEntryId(report),
    reference: object ? object.ccode : '',
  };
  const blocks = await Promise.all(
    shown.map(({ section, data }) => section.drawForPdf?.(data, report) ?? section.draw(data, report)),
  );
  const body = await createPrintCopy(reportTemplate({ report, shown, style, ...built }, blocks, () => ''));
  const lines = hasReportName(settings, 'Receipt') ? '#reportDiaryDiv tbody tr' : SIGNED_FOR;
  const paper = await digest(textOf(body.querySelectorAll(lines)));
  const requests = signatureBoxes(settings).map((box) => [box.id, { ...signatureRequest(report, box), paper }]);
  const mark = (await hashDocument(body)) + (isSigned ? SIGNED_SUFFIX : '');
  return { mark, body, settings, requests: Object.fromEntries(requests), params };
}
