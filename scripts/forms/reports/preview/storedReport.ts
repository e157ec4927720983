import { html } from 'lit';
import { exportToPdf, type PdfExportParams, type PdfFile } from '#core/pdf/exportToPdf';
import { reportExporttoPDFTemplate } from '#core/pdf/reportExporttoPDFTemplate';
import { presentNumber } from '#database/reading/jobNumbers';
import { file } from '#records/files/file';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { type Signing, signatureLines } from '#templates/reports/reportJobFooterTemplate';
import { reportTemplate } from '#templates/reports/reportTemplate';
import { turns } from '#values/turns';
import type { Built } from '../build/build';
import { filedEntry, stampedTitle } from '../build/section';
import { objectOf } from '../build/settings';
import { signatureBoxes, signaturePictures } from '../build/signatures';
import { printRules } from '../build/style';
import { type Opening, replacedOf, SIGNED } from './earlier';

/** The report as it stands now, with its answers and signatures. The screen is not touched. */
async function onPaper(built: Built, { isSigned }: Opening): Promise<PdfExportParams> {
  const { report, shown, style } = built;
  const { settings } = report;
  const object = objectOf(settings) && report.isWarehouseCall && bb.get('object');
  const [pictures, blocks] = await Promise.all([
    signaturePictures(report),
    Promise.all(shown.map(({ section, data }) => section.onPaper?.(data, report) ?? section.draw(data, report))),
  ]);
  const signing: Signing = ({ id }) => (pictures.get(id) ? html`<img src=${pictures.get(id)} alt="">` : '');
  return {
    content: reportTemplate(built, blocks, signing),
    styles: [style.css, printRules(settings)],
    desc: stampedTitle(report),
    details: isSigned && [...pictures.values()].some(Boolean) ? SIGNED : '',
    rp: report.rp,
    ddid: filedEntry(report),
    reference: object ? object.ccode : '',
    template: reportExporttoPDFTemplate(signatureLines(settings, signing)),
    headerID: 'TavuReportHeader',
    footerID: 'TavuReportFooter',
    headerfooter: settings.headerfooter || 'Both',
    printSignaturesOnEveryPage: settings.printsignaturesoneverypage === 'Yes',
  };
}

async function replace(paper: PdfExportParams, author: string, isForSigning: boolean, opening: Opening) {
  const { rp, desc } = paper;
  const earlier = await file.getDetails({ table: 'Reports', rp, desc });
  const existingID = replacedOf(earlier, presentNumber(rp), isForSigning, opening.tableID);
  if (current.user.ccode !== author) return undefined;
  const [row] = (await exportToPdf({ ...paper, existingID })) ?? [];
  if (row) opening.tableID = row.tableID;
  return row;
}

/** Shared by all reports: the row to replace is known only once the PDF before is stored. */
const inTurn = turns();

/** What waits for its turn. A state that was signed must not give way to that of a later opening. */
const waiting = new Map<Opening, { store(): Promise<PdfFile | undefined>; stored: Promise<PdfFile | undefined> }>();

/** Files the report as a PDF, in place of a state of it that still waits. Answers nothing after a failure. */
export function storeReport(built: Built, opening: Opening): Promise<PdfFile | undefined> {
  const author = current.user.ccode;
  const paper = onPaper(built, opening).catch(file.err);
  const store = async () => {
    const ready = await paper;
    return ready ? replace(ready, author, signatureBoxes(built.report.settings).length > 0, opening) : undefined;
  };
  const newest = () => {
    const last = waiting.get(opening)!;
    waiting.delete(opening);
    return last.store().catch((error) => void file.err(error));
  };
  const stored = waiting.get(opening)?.stored ?? inTurn(newest);
  waiting.set(opening, { store, stored });
  return stored;
}
