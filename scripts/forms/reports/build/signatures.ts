import { type SignatureRequest, signature } from '#core/media/signature';
import { dates } from '#session/formats/dates';
import { documentName, filedEntryId, type Report } from './section';
import { type ReportSettings, reportedObjectNumber } from './settings';

export interface SignatureBox {
  id: 'canvasSigClient' | 'canvasSigStaff';
  desc: string;
  caption: string;
}

/** Who is to sign: "both", "client", "crew", or with their own captions "client-Owner,crew-Driver". */
export function signatureBoxes({ signatures = '', rpname }: ReportSettings): SignatureBox[] {
  const caption = (mark: string, usual: string) => {
    const entry = signatures.split(',').findLast((part) => part.toLowerCase().includes(mark));
    return `${entry?.trim().slice(mark.length) || usual} Signature`;
  };
  const staff = rpname === 'SurveySummary' || rpname === 'Quotation' ? 'Surveyor' : 'Crew';
  const boxes: [RegExp, SignatureBox][] = [
    [/both|client/i, { id: 'canvasSigClient', desc: 'Client Signature', caption: caption('client-', 'Client') }],
    [/both|crew|staff/i, { id: 'canvasSigStaff', desc: 'Staff Signature', caption: caption('crew-', staff) }],
  ];
  return boxes.filter(([wanted]) => wanted.test(signatures)).map(([, box]) => box);
}

export const signatureRequest = (report: Report, { id, desc }: SignatureBox): SignatureRequest => ({
  ref: `${report.settings.rpname}_${id}`,
  desc: `${desc} ${documentName(report)}`,
  // A key with a dash or a slash is a date, unless a job goes by it.
  isJob: !!report.job || /^[^-/]+$/.test(report.rp),
  rp: report.rp,
  ddid: filedEntryId(report),
  since: dates.workDay(),
  object: reportedObjectNumber(report.settings),
});

/** For a report that the office wants signed anew each time it is opened. What was signed on another phone stays. */
export async function clearSignatureFiles(report: Report): Promise<void> {
  if (!/^y/i.test(report.settings.refreshsignature ?? '')) return;
  for (const box of signatureBoxes(report.settings)) {
    for (const { tableID, firef, fimark } of await signature.findAll(signatureRequest(report, box)))
      if (fimark) await signature.clearSignatureFile(tableID, firef, { force: true });
  }
}
