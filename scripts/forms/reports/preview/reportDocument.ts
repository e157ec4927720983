import type { SignatureRequest } from '#core/media/signature';
import { createPrintCopy } from '#core/pdf/engine/layout/printCopy';
import type { PdfExportParams } from '#core/pdf/exportToPdf';
import { hashDocument } from '#core/pdf/hashDocument';
import { SIGNED_SUFFIX } from '#records/files/documentFingerprints';
import { bb } from '#session/bb';
import { reportTemplate } from '#templates/reports/reportTemplate';
import { digest } from '#values/text/digest';
import type { LoadedReport } from '../build/loadReport';
import { documentName, filedDiaryEntryId } from '../build/section';
import { hasReportName, type ReportSettings, reportedObjectNumber } from '../build/settings';
import { type SignatureBox, signatureBoxes, signatureRequest } from '../build/signatures';
import { printCss } from '../build/style';

/** A report as it is printed, without its signatures. Everything but the body is stored as JSON in a draft. */
export interface ReportDocument {
  /** The fingerprint of all texts and pictures. */
  mark: string;
  body: Element;
  settings: ReportSettings;
  requests: Partial<Record<SignatureBox['id'], SignatureRequest>>;
  params: Pick<PdfExportParams, 'styles' | 'desc' | 'rp' | 'ddid' | 'reference'>;
}

/**
 * The customer signs these table rows: prices and items. If they change, the report has to be signed again. Rows about
 * payments (`paid`, `due`) may change.
 */
const SIGNED_ROWS = [
  '#reportChargesDiv tr:not(.paid, .due)',
  ...['Materials', 'CheckSummary', 'Inventory', 'InventorySummary', 'Special'].map(
    (name) => `#report${name}Div tbody tr:not(.reportGroup)`,
  ),
  '#reportObjectDiv',
].join();

/**
 * The text is the same for all groupings of the lists: the rows are sorted, and the column that shows either the room
 * or the destination (`place`) is left out.
 */
function textOfSignedRows(rows: Iterable<Element>): string {
  const textOfCell = (cell: Element, column: number) => (column && cell.matches('.place') ? '' : cell.textContent);
  return Array.from(rows, (row) => Array.from(row.children, textOfCell).join('\t'))
    .sort()
    .join('\n');
}

/** Renders the report with the answers that have been entered so far. */
export async function createReportDocument(loadedReport: LoadedReport): Promise<ReportDocument> {
  const { report, visibleSections, style, reviews } = loadedReport;
  const { settings } = report;
  // A PDF with signed answers is never replaced. Answers that were signed on the page of the review have their own PDF.
  const hasSignedAnswers = reviews.some((review) => review.isChanged && review.isSigned);
  const warehouseObject = reportedObjectNumber(settings) && report.isWarehouseCall && bb.get('object');
  const params = {
    styles: [style.css, printCss(settings)],
    desc: documentName(report),
    rp: report.rp,
    ddid: filedDiaryEntryId(report),
    reference: warehouseObject ? warehouseObject.ccode : '',
  };
  const blocks = await Promise.all(
    visibleSections.map(({ section, data }) => section.drawForPdf?.(data, report) ?? section.draw(data, report)),
  );
  const body = await createPrintCopy(reportTemplate(loadedReport, blocks, () => ''));
  // On a receipt, the customer signs the payments, which are in the section "Diary".
  const signedRows = hasReportName(settings, 'Receipt') ? '#reportDiaryDiv tbody tr' : SIGNED_ROWS;
  const hashOfSignedRows = await digest(textOfSignedRows(body.querySelectorAll(signedRows)));
  const requests = signatureBoxes(settings).map((box) => [
    box.id,
    { ...signatureRequest(report, box), paper: hashOfSignedRows },
  ]);
  const fingerprint = (await hashDocument(body)) + (hasSignedAnswers ? SIGNED_SUFFIX : '');
  return { mark: fingerprint, body, settings, requests: Object.fromEntries(requests), params };
}
