import { type SignatureRequest, signature } from '#core/media/signature';
import { dates } from '#session/formats/dates';
import { documentName, filedDiaryEntryId, type Report } from './section';
import { type ReportSettings, reportedObjectNumber } from './settings';

export interface SignatureBox {
  id: 'canvasSigClient' | 'canvasSigStaff';
  desc: string;
  caption: string;
}

/**
 * Returns the boxes in which a report is signed: one for the client, one for the crew, both or none. The parameter
 * "signatures" says who signs, for example "both" or "client". It can also replace the captions:
 * "client-Owner,crew-Driver" asks for an "Owner Signature" and a "Driver Signature".
 */
export function signatureBoxes({ signatures = '', rpname }: ReportSettings): SignatureBox[] {
  const createCaption = (prefix: string, defaultSigner: string) => {
    const entry = signatures.split(',').findLast((part) => part.toLowerCase().includes(prefix));
    return `${entry?.trim().slice(prefix.length) || defaultSigner} Signature`;
  };
  const staff = rpname === 'SurveySummary' || rpname === 'Quotation' ? 'Surveyor' : 'Crew';
  const boxes: [RegExp, SignatureBox][] = [
    [/both|client/i, { id: 'canvasSigClient', desc: 'Client Signature', caption: createCaption('client-', 'Client') }],
    [/both|crew|staff/i, { id: 'canvasSigStaff', desc: 'Staff Signature', caption: createCaption('crew-', staff) }],
  ];
  return boxes.filter(([pattern]) => pattern.test(signatures)).map(([, box]) => box);
}

/** Returns what identifies the signature in a box: the report, the job or day, and the diary entry. */
export const signatureRequest = (report: Report, { id, desc }: SignatureBox): SignatureRequest => ({
  ref: `${report.settings.rpname}_${id}`,
  desc: `${desc} ${documentName(report)}`,
  // If the device has no such job, a number with a dash or a slash is a date.
  isJob: !!report.job || /^[^-/]+$/.test(report.rp),
  rp: report.rp,
  ddid: filedDiaryEntryId(report),
  since: dates.workDay(),
  object: reportedObjectNumber(report.settings),
});

/**
 * Deletes the signatures of a report if the office wants it to be signed again each time that it is opened. Signatures
 * from other devices stay. They are known by their missing fingerprint (`fimark`), because fingerprints are never sent.
 */
export async function clearSignatureFiles(report: Report): Promise<void> {
  if (!/^y/i.test(report.settings.refreshsignature ?? '')) return;
  for (const box of signatureBoxes(report.settings)) {
    for (const { tableID, firef, fimark } of await signature.findAll(signatureRequest(report, box)))
      if (fimark) await signature.clearSignatureFile(tableID, firef, { force: true });
  }
}
