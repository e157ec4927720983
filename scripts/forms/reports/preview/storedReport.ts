import { html } from 'lit';
import { exportToPdf, type PdfExportParams, type PdfFile } from '#core/pdf/exportToPdf';
import { reportExporttoPDFTemplate } from '#core/pdf/reportExporttoPDFTemplate';
import { file } from '#records/files/file';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { type Signing, signatureLines } from '#templates/reports/reportJobFooterTemplate';
import { reportTemplate } from '#templates/reports/reportTemplate';
import { turns } from '#values/turns';
import type { Built } from '../build/build';
import { stampedTitle } from '../build/section';
import { objectOf } from '../build/settings';
import { signatureBoxes, signaturePictures } from '../build/signatures';
import { printRules } from '../build/style';
import { replacedOf } from './earlier';

/** The report as it stands now, with its answers and signatures. The screen is not touched. */
async function onPaper(built: Built): Promise<PdfExportParams> {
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
    rp: report.rp,
    ddid: (report.isDiary && report.diary?.ddid) || '',
    reference: object ? object.ccode : '',
    template: reportExporttoPDFTemplate(signatureLines(settings, signing)),
    headerID: 'TavuReportHeader',
    footerID: 'TavuReportFooter',
    headerfooter: settings.headerfooter || 'Both',
    printSignaturesOnEveryPage: settings.printsignaturesoneverypage === 'Yes',
  };
}

async function replace(paper: PdfExportParams, author: string, isForSigning: boolean): Promise<PdfFile | undefined> {
  const { rp, desc } = paper;
  const earlier = await file.getDetails({ table: 'Reports', rp, desc });
  const existingID = replacedOf(earlier, rp, isForSigning);
  return current.user.ccode === author ? (await exportToPdf({ ...paper, existingID }))?.[0] : undefined;
}

/** Shared by all reports: the row to replace is known only once the PDF before is stored. */
const inTurn = turns();

const keyOf = ({ report }: Built): string => JSON.stringify([report.rp, stampedTitle(report)]);

/** What waits for its turn, by the file that it is to become. */
const waiting = new Map<string, { store(): Promise<PdfFile | undefined>; stored: Promise<PdfFile | undefined> }>();

/** Files the report as a PDF, in place of a state of it that still waits. Answers nothing after a failure. */
export function storeReport(built: Built): Promise<PdfFile | undefined> {
  const [key, author] = [keyOf(built), current.user.ccode];
  const paper = onPaper(built).catch(file.err);
  const store = async () => {
    const ready = await paper;
    return ready ? replace(ready, author, signatureBoxes(built.report.settings).length > 0) : undefined;
  };
  const newest = () => {
    const last = waiting.get(key)!;
    waiting.delete(key);
    return last.store().catch((error) => void file.err(error));
  };
  const stored = waiting.get(key)?.stored ?? inTurn(newest);
  waiting.set(key, { store, stored });
  return stored;
}
