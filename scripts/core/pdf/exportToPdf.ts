import { logError } from '#database/log';
import { screen } from '#device/screen';
import { file } from '#records/files/file';
import { bb } from '#session/bb';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { turns } from '#values/turns';
import type { Content } from './engine/layout/printCopy';
import type { PageParts } from './pageParts';

export interface PdfExportParams extends PageParts {
  /** What is printed: a template, or an element, of which a copy is made. */
  content: Content | null;
  /** Style texts for the print alone. They follow the sheets that the app has loaded, which hold as well. */
  styles?: readonly string[];
  desc?: string;
  /** False files it under today's date instead of a job. */
  isJob?: boolean;
  /** The job, where that is not the current one. */
  rp?: string;
  /** The diary entry, or empty for none, where the screen that shows now has no say in it. */
  ddid?: string;
  details?: string;
  /** Row id of the earlier document that this one replaces. */
  existingID?: number | string;
  inID?: string;
  reference?: string;
}

export type PdfFile = ReturnType<typeof file.create> & { tableID: number };

/** Two long reports at once would take twice the memory, and the older might be stored last. */
const inTurn = turns();

/** Settled before the drawing: by its end the user may be at another job. */
function rowFor({ desc, isJob, rp, ddid, details, existingID, inID, reference }: PdfExportParams) {
  const name = file.safeFileName(desc || 'Report');
  return file.create({
    rp: isJob === false ? dates.toIso() : (rp ?? current.removal.rnumber),
    table: 'Reports',
    type: 'Report',
    desc: name,
    item: name,
    fidetails: details,
    payid: current.user.payid,
    encoding: 'application/pdf',
    tableid: existingID,
    inid: inID,
    ref: reference,
    ddid: (ddid ?? (bb.get('isDiary') === true && current.diary.ddid)) || undefined,
  });
}

async function drawAndFile(params: PdfExportParams): Promise<[PdfFile]> {
  if (!params.content) throw new Error('Could not find report');
  const row = rowFor(params);
  const author = current.user.ccode;
  const paper = { size: getSetting('ReportPaperSize').value || 'A4', landscape: screen.isLandscape() };
  const { prepareReport } = await import('./prepareReport');
  const prepared = prepareReport(params.content, params, paper);
  // Its failure is told when its turn has come.
  prepared.catch(() => undefined);
  return inTurn(async () => {
    const draw = await prepared;
    const fidata = await draw(String(row.fidesc));
    if (current.user.ccode !== author) throw new Error('The author of the report has signed out');
    return file.save({ ...row, fidata, keep: true });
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
