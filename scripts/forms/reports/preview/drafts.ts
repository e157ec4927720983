import { readAppStyles } from '#core/pdf/engine/layout/appStyles';
import { file } from '#records/files/file';
import type { ReportDocument } from './reportDocument';
import { readSignatures, storeAsPdf } from './storedReport';

/**
 * Returns the HTML of a report without the photos of the job, and how many characters the data URLs of these photos
 * have. The photos are already stored in the database, so a draft refers to them by their row IDs (`data-file`).
 */
function copyWithoutPhotos(body: Element) {
  const copy = body.cloneNode(true) as Element;
  let photoLength = 0;
  for (const photo of copy.querySelectorAll('img[data-file]')) {
    photoLength += photo.getAttribute('src')?.length ?? 0;
    photo.removeAttribute('src');
  }
  return { markup: copy.innerHTML, photoLength };
}

/**
 * Stores a draft of a report before somebody signs it. If the app is closed before the PDF is created,
 * `finishReportDrafts` creates the PDF from the draft at the next start, exactly as the report was signed. Returns the
 * function that deletes the draft.
 */
export async function storeReportDraft({ body, params, ...rest }: ReportDocument): Promise<() => Promise<unknown>> {
  // Include the current style sheets, because others may be loaded when the PDF is created.
  const styles = [...(await readAppStyles()), ...(params.styles ?? [])];
  const { markup, photoLength } = copyWithoutPhotos(body);
  const content = JSON.stringify({ ...rest, params: { ...params, styles }, body: markup });
  const draft = { rpidnumber: params.rp, fitype: 'Draft', fidata: content, keep: true };
  const [{ tableID: draftId }] = await file.save(draft, {
    bypass: true, // don't log the change, so that the draft isn't sent
    // `SELECT 1` does nothing. It only announces the photos, which the PDF will contain again. If the device has no
    // space for them, the database refuses the draft, so that nobody signs a report that can't be stored.
    extraStatements: [{ sql: 'SELECT 1', upcomingLength: photoLength }],
  });
  return () => file.del(draftId, { bypass: true });
}

/** Restores a report from the JSON text of its draft. The photos are read from the database again. */
async function parseDraft(draft: string): Promise<ReportDocument> {
  const { body: markup, ...rest } = JSON.parse(draft);
  const body = document.implementation.createHTMLDocument().createElement('div');
  body.innerHTML = markup;
  for (const photo of body.querySelectorAll<HTMLImageElement>('img[data-file]:not([src])')) {
    const [photoRow] = await file.getByTid(photo.dataset.file);
    if (photoRow) photo.src = file.getUrl(photoRow) || '';
  }
  return { ...rest, body };
}

/**
 * Creates the PDFs of reports that were signed just before the app was closed. Drafts that nobody has signed are
 * deleted. If a PDF fails, the draft is kept for the next start of the app.
 */
export async function finishReportDrafts(): Promise<void> {
  for (const { tableID } of await file.getDrafts()) {
    const [draft] = await file.getByTid(tableID);
    const reportDocument = draft && (await parseDraft(draft.fidata));
    const isSigned = reportDocument && (await readSignatures(reportDocument)).size;
    const isFinished = !isSigned || (await storeAsPdf(reportDocument));
    if (isFinished) await file.del(tableID, { bypass: true });
  }
}
