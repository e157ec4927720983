import { html, render } from 'lit';
import { signature } from '#core/media/signature';
import { filesOf, loadFileList } from '#core/media/stored/fileList';
import { type Author, currentAuthor, exportToPdf, hasSignedOut } from '#core/pdf/exportToPdf';
import { reportExporttoPDFTemplate } from '#core/pdf/reportExporttoPDFTemplate';
import { sync } from '#core/sync/sync';
import type { StoredFile } from '#database/rows';
import { findReplacedDocument, findSameDocument } from '#records/files/documentFingerprints';
import { file } from '#records/files/file';
import { signatureLines } from '#templates/reports/reportJobFooterTemplate';
import { createQueue } from '#values/queue';
import type { ReportDocument } from './reportDocument';

type ReportFile = Pick<StoredFile, 'tableID'>;

export async function readSignatures({ requests }: ReportDocument) {
  const entries = await Promise.all(
    Object.entries(requests).map(async ([boxId, request]) => {
      const row = await signature.find(request);
      return row ? [[boxId, row] as const] : [];
    }),
  );
  return new Map(entries.flat());
}

type Signatures = Awaited<ReturnType<typeof readSignatures>>;

interface PdfOptions {
  /** Whether the report was only opened, and not signed or changed. */
  isOnlyViewed?: boolean;
  /** The row ID of a signature that the user has just deleted. */
  clearedSignature?: number;
}

async function createPdf(
  { body, settings, params, mark: documentFingerprint }: ReportDocument,
  signatures: Signatures,
  author: Author,
  { isOnlyViewed, clearedSignature }: PdfOptions,
): Promise<ReportFile | undefined> {
  await loadFileList();
  if (hasSignedOut(author)) return undefined;
  const signatureIds = [...signatures.values()].map(({ tableID }) => tableID);
  const fingerprint = [documentFingerprint, ...signatureIds].join(' ');
  const fileName = file.safeFileName(params.desc);
  const earlierPdfs = filesOf({ rp: params.rp, table: 'Reports' }).filter(({ fidesc }) => fidesc === fileName);
  const samePdf = clearedSignature ? undefined : findSameDocument(earlierPdfs, fingerprint);
  // If a report was signed before, opening it doesn't create another PDF.
  const wasSignedBefore = isOnlyViewed && signatures.size;
  if (samePdf || wasSignedBefore) return samePdf;
  const drawSignature = (boxId = '') => {
    const picture = signatures.get(boxId);
    return picture ? html`<img src=${file.getUrl(picture) || ''} alt="">` : '';
  };
  for (const box of body.querySelectorAll<HTMLElement>('.reportCanvas')) render(drawSignature(box.dataset.id), box);
  // The earlier PDF still contains the signature that was just deleted, so search for it with this signature.
  const replacedFingerprint = clearedSignature ? `${fingerprint} ${clearedSignature}` : fingerprint;
  const [storedPdf] =
    (await exportToPdf({
      ...params,
      author,
      content: body,
      mark: fingerprint,
      existingID: findReplacedDocument(earlierPdfs, replacedFingerprint)?.tableID,
      template: reportExporttoPDFTemplate(signatureLines(settings, ({ id }) => drawSignature(id))),
      headerID: 'TavuReportHeader',
      footerID: 'TavuReportFooter',
      headerfooter: settings.headerfooter || 'Both',
      printSignaturesOnEveryPage: settings.printsignaturesoneverypage === 'Yes',
    })) ?? [];
  return storedPdf;
}

/** Creates one PDF after the other, because a new PDF can only replace an earlier one that is already stored. */
const enqueue = createQueue();

/** Never rejects. Returns undefined if there is no PDF, for example because of an error. */
export function storeAsPdf(
  reportDocument: ReportDocument | Promise<ReportDocument>,
  options: PdfOptions = {},
): Promise<ReportFile | undefined> {
  const author = currentAuthor();
  // Read the signatures now, and not when the queue reaches this PDF. The user may open the report again before that,
  // which can delete its signatures.
  const documentAndSignatures = (async () => {
    const readyDocument = await reportDocument;
    return [readyDocument, await readSignatures(readyDocument)] as const;
  })();
  // Errors are handled when the queue reaches this PDF. Until then, this line prevents an "unhandled rejection".
  documentAndSignatures.catch(() => undefined);
  const storedPdf = enqueue(async () => createPdf(...(await documentAndSignatures), author, options)).catch(
    (error) => void file.err(error),
  );
  if (!options.isOnlyViewed) sync.holdBackFiles(storedPdf);
  return storedPdf;
}
