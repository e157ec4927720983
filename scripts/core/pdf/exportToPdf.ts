import { database } from '#database/database';
import { logError } from '#database/log';
import { screen } from '#device/screen';
import { file } from '#records/files/file';
import { getSetting } from '#session/codes';
import { current, diaryIdForNewFiles } from '#session/current';
import { createQueue } from '#values/queue';
import type { PrintContent } from './engine/layout/printCopy';
import type { PageParts } from './pageParts';

/**
 * Returns the user who creates a document. Call this when the work on the document begins, because a colleague may have
 * signed in before it ends.
 */
export const currentAuthor = () => ({ db: database.getDb(), payid: current.user.payid });

/**
 * Whether the author has signed out. The database then belongs to another user, so the document must not read from it.
 */
export const hasSignedOut = ({ db }: Author): boolean => db !== database.getDb();

export type Author = ReturnType<typeof currentAuthor>;

/** The document for a PDF, and how the PDF is stored. */
export interface PdfExportParams extends PageParts {
  /** The default is the current user. */
  author?: Author;
  /** What the PDF shows: a template, or an element, which is copied. */
  content: PrintContent | null;
  /** CSS for the PDF only. It is added to the style sheets of the app. */
  styles?: readonly string[];
  desc?: string;
  /** The number of the job, or the day. The default is the current job. */
  rp?: string;
  /** The diary entry, or an empty text for none. The default is the entry that new files belong to on this page. */
  ddid?: string;
  details?: string;
  /** The fingerprint by which this device recognises the document later. */
  mark?: string;
  /** The row id of an earlier document that this one replaces. */
  existingID?: number | string;
  inID?: string;
  reference?: string;
}

type PdfFile = ReturnType<typeof file.create> & { tableID: number };

/**
 * Creates one PDF after the other. Two long reports at once would need twice the memory, and the older one could
 * overwrite the newer one.
 */
const enqueuePdf = createQueue();

/**
 * Creates the database row for a PDF that doesn't exist yet. Call this before the PDF is drawn, because the user may
 * open another job meanwhile, and the PDF belongs to the job that was open at the start.
 */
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

/**
 * Creates a PDF and stores it in the database of its author, even if the author has signed out meanwhile. Throws if the
 * PDF can't be created.
 */
async function createAndStorePdf(params: PdfExportParams): Promise<[PdfFile]> {
  if (!params.content) throw new Error('Could not find report');
  const { author = currentAuthor() } = params;
  const row = createFileRow(params, author);
  const paper = { size: getSetting('ReportPaperSize').value || 'A4', landscape: screen.isLandscape() };
  const { prepareReport } = await import('./prepareReport');
  const preparation = prepareReport(params.content, params, paper);
  // If the preparation fails, `await preparation` below throws. This line only keeps the browser from reporting an
  // unhandled rejection before that.
  preparation.catch(() => undefined);
  return enqueuePdf(async () => {
    const createPdf = await preparation;
    const { fidesc: title } = row;
    const base64 = await createPdf(String(title));
    const documentHash = params.mark ?? '';
    // With `keep`, the row is stored as it is. Otherwise the current diary entry would be added to it.
    return file.save({ ...row, fidata: base64, fimark: documentHash, keep: true }, { db: author.db });
  });
}

/**
 * Creates a PDF of a report and stores it as a file of the job. The user can go on working meanwhile. Returns the
 * stored row. If the PDF can't be created, returns undefined, and an older PDF that it should have replaced is kept.
 */
export async function exportToPdf(params: PdfExportParams): Promise<[PdfFile] | undefined> {
  try {
    return await createAndStorePdf(params);
  } catch (error) {
    logError(String(error));
    return undefined;
  }
}
