import { database } from '#database/database';
import { logError } from '#database/log';
import { screen } from '#device/screen';
import { file } from '#records/files/file';
import { getSetting } from '#session/codes';
import { current, diaryIdForNewFiles } from '#session/current';
import { createQueue } from '#values/queue';
import type { PrintContent } from './engine/layout/printCopy';
import type { PageParts } from './pageParts';

/** Call this when the work on the document begins, because a colleague may have signed in before it ends. */
export const currentAuthor = () => ({ db: database.getDb(), payid: current.user.payid });

/** If this is true, the database belongs to another user, so the document must not read from it. */
export const hasSignedOut = ({ db }: Author): boolean => db !== database.getDb();

export type Author = ReturnType<typeof currentAuthor>;

/** The drafts of reports contain `styles`, `desc`, `rp`, `ddid` and `reference`, so these can't be renamed. */
export interface PdfExportParams extends PageParts {
  /** The default is the current user. */
  author?: Author;
  content: PrintContent | null;
  /** CSS for the PDF only. It is added to the style sheets of the app. */
  styles?: readonly string[];
  desc?: string;
  /** The job number, or the day. The default is the current job. */
  rp?: string;
  /** The diary entry, or an empty text for none. The default is the entry that new files belong to on this page. */
  ddid?: string;
  details?: string;
  /** The fingerprint by which this device recognises the document later. */
  mark?: string;
  /** The row ID of an earlier document that this one replaces. */
  existingID?: number | string;
  inID?: string;
  reference?: string;
}

type PdfFile = ReturnType<typeof file.create> & { tableID: number };

/** Two long reports at once would need twice the memory, and the older one could overwrite the newer one. */
const enqueuePdf = createQueue();

/** Call this before the PDF is drawn, because the user may open another job meanwhile. */
function createFileRow(params: PdfExportParams, { payid: employeeNumber }: Author) {
  const { desc: description, details, reference, inID: objectCode, existingID: replacedFileId } = params;
  const jobNumber = params.rp ?? current.removal.rnumber;
  const diaryEntryId = params.ddid ?? diaryIdForNewFiles();
  const name = file.safeFileName(description || 'Report');
  return file.create({
    rp: jobNumber,
    table: 'Reports',
    type: 'Report',
    desc: name,
    item: name,
    fidetails: details,
    payid: employeeNumber,
    encoding: 'application/pdf',
    tableid: replacedFileId,
    inid: objectCode,
    ref: reference,
    ddid: diaryEntryId || undefined,
  });
}

/** The PDF belongs to its author, even if they have signed out meanwhile. */
async function createAndStorePdf(params: PdfExportParams): Promise<[PdfFile]> {
  if (!params.content) throw new Error('Could not find report');
  const { author = currentAuthor() } = params;
  const row = createFileRow(params, author);
  const paper = { size: getSetting('ReportPaperSize').value || 'A4', landscape: screen.isLandscape() };
  const { prepareReport } = await import('./prepareReport');
  const preparation = prepareReport(params.content, params, paper);
  // `await preparation` throws the error. This line keeps the browser from reporting an unhandled rejection before.
  preparation.catch(() => undefined);
  return enqueuePdf(async () => {
    const createPdf = await preparation;
    const { fidesc: title } = row;
    const base64 = await createPdf(String(title));
    const documentHash = params.mark ?? '';
    // `keep` prevents `save` from adding the current diary entry.
    return file.save({ ...row, fidata: base64, fimark: documentHash, keep: true }, { db: author.db });
  });
}

/** Never rejects. If the PDF fails, returns undefined, and the older PDF that it should have replaced stays. */
export async function exportToPdf(params: PdfExportParams): Promise<[PdfFile] | undefined> {
  try {
    return await createAndStorePdf(params);
  } catch (error) {
    logError(String(error));
    return undefined;
  }
}
