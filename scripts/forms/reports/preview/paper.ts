import type { SignatureRequest } from '#core/media/signature';
import { printCopy } from '#core/pdf/engine/layout/printCopy';
import type { PdfExportParams } from '#core/pdf/exportToPdf';
import { markOf } from '#core/pdf/markOf';
import { bb } from '#session/bb';
import { subjectOf } from '#templates/reports/reportJobTemplate';
import { reportTemplate } from '#templates/reports/reportTemplate';
import { dashed } from '#values/text/strings';
import { dates } from '#values/time/dates';
import type { Built } from '../build/build';
import { filedEntry, stampedTitle } from '../build/section';
import { objectOf, type ReportSettings } from '../build/settings';
import { requestOf, type SignatureBox, signatureBoxes } from '../build/signatures';
import { printRules } from '../build/style';

/** A report as it stands on paper before anybody signs it. All but the body can be written down as it is. */
export interface Paper {
  /** Stands for every word and picture: a signature is good for the paper of its mark, and for no other. */
  mark: string;
  body: Element;
  settings: ReportSettings;
  requests: Partial<Record<SignatureBox['id'], SignatureRequest>>;
  params: Pick<PdfExportParams, 'subject' | 'styles' | 'desc' | 'rp' | 'ddid' | 'reference'>;
  day: string;
}

/** The report as it stands now, with its answers. The screen is not touched. */
export async function paperOf({ report, shown, style, ...built }: Built): Promise<Paper> {
  const { settings } = report;
  const day = dates.toIso();
  const object = objectOf(settings) && report.isWarehouseCall && bb.get('object');
  const params = {
    subject: dashed(subjectOf(settings.rptitle, report.job), objectOf(settings)),
    styles: [style.css, printRules(settings)],
    desc: stampedTitle(report),
    rp: report.rp,
    ddid: filedEntry(report),
    reference: object ? object.ccode : '',
  };
  const blocks = await Promise.all(
    shown.map(({ section, data }) => section.onPaper?.(data, report) ?? section.draw(data, report)),
  );
  const body = await printCopy(reportTemplate({ report, shown, style, ...built }, blocks, () => ''));
  const requests = signatureBoxes(settings).map((box) => [box.id, requestOf(report, box)]);
  return { mark: await markOf(body), body, settings, requests: Object.fromEntries(requests), params, day };
}
