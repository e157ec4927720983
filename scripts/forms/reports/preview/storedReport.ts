import { html, render } from 'lit';
import { signature } from '#core/media/signature';
import { filesOf, loadFileList } from '#core/media/stored/fileList';
import { type Author, currentAuthor, exportToPdf, hasSignedOut } from '#core/pdf/exportToPdf';
import { reportExporttoPDFTemplate } from '#core/pdf/reportExporttoPDFTemplate';
import { sync } from '#core/sync/sync';
import type { File } from '#database/rows';
import { findReplacedDocument, findSameDocument } from '#records/files/documentFingerprints';
import { file } from '#records/files/file';
import { signatureLines } from '#templates/reports/reportJobFooterTemplate';
import { createQueue } from '#values/queue';
import type { ReportDocument } from './reportDocument';

type StoredFile = Pick<File, 'tableID'>;

/** Returns the signatures that were given for this report, by the id of their box. */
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
  /** The row id of a signature that the user has just deleted. The PDF that contains it is replaced. */
  clearedSignature?: number;
}

/**
 * Makes the PDF of a report and stores it with the job. If the same PDF exists already, that one is returned instead. A
 * new PDF replaces an earlier one that had fewer signatures or none. Returns undefined if there is no PDF.
 */
async function createPdf(
  { body, settings, params, mark: documentFingerprint }: ReportDocument,
  signatures: Signatures,
  author: Author,
  { isOnlyViewed, clearedSignature }: PdfOptions,
): Promise<StoredFile | undefined> {
  await loadFileList();
  if (hasSignedOut(author)) return undefined;
  const signatureIds = [...signatures.values()].map(({ tableID }) => tableID);
  const fingerprint = [documentFingerprint, ...signatureIds].join(' ');
  const fileName = file.safeFileName(params.desc);
  const earlierPdfs = filesOf({ rp: params.rp, table: 'Reports' }).filter(({ fidesc }) => fidesc === fileName);
  const samePdf = clearedSignature ? undefined : findSameDocument(earlierPdfs, fingerprint);
  // Opening a report doesn't make a second PDF of it if it was signed before.
  if (samePdf || (isOnlyViewed && signatures.size)) return samePdf;
  const drawSignature = (boxId = '') => {
    const row = signatures.get(boxId);
    return row ? html`<img src=${file.getUrl(row) || ''} alt="">` : '';
  };
  for (const box of body.querySelectorAll<HTMLElement>('.reportCanvas')) render(drawSignature(box.dataset.id), box);
  const replacedFingerprint = clearedSignature ? `${fingerprint} ${clearedSignature}` : fingerprint;
  const [row] =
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
  return row;
}

/** Makes one PDF after the other, because a PDF can only replace the one before when that is stored. */
const enqueue = createQueue();

/**
 * Stores a report as a PDF with its signatures. Returns undefined if that fails. Signing out and the sync of files wait
 * for it, unless the report was only opened.
 */
export function storeAsPdf(
  reportDocument: ReportDocument | Promise<ReportDocument>,
  options: PdfOptions = {},
): Promise<StoredFile | undefined> {
  const author = currentAuthor();
  // Read the signatures now. When the queue comes to this PDF, the user may have opened the report again, which can
  // clear them.
  const documentAndSignatures = (async () => {
    const readyDocument = await reportDocument;
    return [readyDocument, await readSignatures(readyDocument)] as const;
  })();
  // An error is handled when the queue comes to this PDF. Without this line, it would count as unhandled until then.
  documentAndSignatures.catch(() => undefined);
  const storedPdf = enqueue(async () => createPdf(...(await documentAndSignatures), author, options)).catch(
    (error) => void file.err(error),
  );
  if (!options.isOnlyViewed) sync.holdBackFiles(storedPdf);
  return storedPdf;
}
