import { database } from '#database/database';
import { logError } from '#database/log';
import { screen } from '#device/screen';
import { file } from '#records/files/file';
import { getSetting } from '#session/codes';
import { current, entryIdInEntryMode } from '#session/current';
import { createQueue } from '#values/queue';
import type { PrintContent } from './engine/layout/printCopy';
import type { PageParts } from './pageParts';

/** Whose document it is: taken when the work on it begins, for by its end a colleague may have signed in. */
export const currentAuthor = () => ({ db: database.getDb(), payid: current.user.payid });

/** What a document would read now is another user's. */
export const hasSignedOut = ({ db }: Author): boolean => db !== database.getDb();

export type Author = ReturnType<typeof currentAuthor>;

export interface PdfExportParams extends PageParts {
  /** The user of this moment, when left out. */
  author?: Author;
  /** What is printed: a template, or an element, of which a copy is made. */
  content: PrintContent | null;
  /** Style texts for the print alone. They follow the sheets that the app has loaded, which hold as well. */
  styles?: readonly string[];
  desc?: string;
  /** The job or day, where that is not the current one. */
  rp?: string;
  /** The diary entry, or empty for none, where the screen that shows now has no say in it. */
  ddid?: string;
  details?: string;
  /** By which this phone knows the paper again (`paperMarks`). */
  mark?: string;
  /** Row id of the earlier document that this one replaces. */
  existingID?: number | string;
  inID?: string;
  reference?: string;
}

type PdfFile = ReturnType<typeof file.create> & { tableID: number };

/** Two long reports at once would take twice the memory, and the older might be stored last. */
const inTurn = createQueue();

/** Settled before the drawing: by its end the user may be at another job. */
function rowFor({ desc, rp, ddid, details, existingID, inID, reference }: PdfExportParams, { payid }: Author) {
  const name = file.safeFileName(desc || 'Report');
  return file.create({
    rp: rp ?? current.removal.rnumber,
    table: 'Reports',
    type: 'Report',
    desc: name,
    item: name,
    fidetails: details,
    payid,
    encoding: 'application/pdf',
    tableid: existingID,
    inid: inID,
    ref: reference,
    ddid: (ddid ?? entryIdInEntryMode()) || undefined,
  });
}

async function drawAndFile(params: PdfExportParams): Promise<[PdfFile]> {
  if (!params.content) throw new Error('Could not find report');
  const { author = currentAuthor() } = params;
  const row = rowFor(params, author);
  const paper = { size: getSetting('ReportPaperSize').value || 'A4', landscape: screen.isLandscape() };
  const { prepareReport } = await import('./prepareReport');
  const prepared = prepareReport(params.content, params, paper);
  // Its failure is told when its turn has come.
  prepared.catch(() => undefined);
  return inTurn(async () => {
    const draw = await prepared;
    const fidata = await draw(String(row.fidesc));
    return file.save({ ...row, fidata, fimark: params.mark ?? '', keep: true }, { db: author.db });
  });
}

/**
 * Makes a PDF and keeps it as a file of the table "Reports". Answers the saved row, or nothing after a failure,
 * which leaves an earlier document as it was. It shows nothing, and the user can go on working meanwhile.
 */
export async function exportToPdf(params: PdfExportParams): Promise<[PdfFile] | undefined> {
  try {
    return await drawAndFile(params);
  } catch (error) {
    logError(String(error));
    return undefined;
  }
}
