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
 * The office sets the parameter "signatures", for example to "both" or "client". "client-Owner,crew-Driver" also
 * changes the captions, to "Owner Signature" and "Driver Signature".
 */
export function signatureBoxes({ signatures = '', rpname }: ReportSettings): SignatureBox[] {
  const createCaption = (prefix: string, defaultSigner: string) => {
    const entry = signatures.split(',').findLast((part) => part.toLowerCase().includes(prefix));
    return `${entry?.trim().slice(prefix.length) || defaultSigner} Signature`;
  };
  const isMadeBySurveyor = rpname === 'SurveySummary' || rpname === 'Quotation';
  const staff = isMadeBySurveyor ? 'Surveyor' : 'Crew';
  const boxes: [RegExp, SignatureBox][] = [
    [/both|client/i, { id: 'canvasSigClient', desc: 'Client Signature', caption: createCaption('client-', 'Client') }],
    [/both|crew|staff/i, { id: 'canvasSigStaff', desc: 'Staff Signature', caption: createCaption('crew-', staff) }],
  ];
  return boxes.filter(([pattern]) => pattern.test(signatures)).map(([, box]) => box);
}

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

/** Does nothing unless the office has set that a report is signed again each time it is opened. */
export async function clearSignatureFiles(report: Report): Promise<void> {
  const mustSignAgain = /^y/i.test(report.settings.refreshsignature ?? '');
  if (!mustSignAgain) return;
  for (const box of signatureBoxes(report.settings)) {
    for (const { tableID, firef, fimark: signedContentHash } of await signature.findAll(
      signatureRequest(report, box),
    )) {
      // The hash of the signed content is never sent, so a signature with a hash was given on this device.
      const isFromThisDevice = !!signedContentHash;
      if (isFromThisDevice) await signature.clearSignatureFile(tableID, firef, { force: true });
    }
  }
}
