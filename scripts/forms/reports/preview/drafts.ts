import { readAppStyles } from '#core/pdf/engine/layout/appStyles';
import { file } from '#records/files/file';
import type { ReportDocument } from './reportDocument';
import { readSignatures, storeAsPdf } from './storedReport';

/**
 * The photos of the job are stored already, so a draft only has their row IDs (`data-file`). `photoLength` is the
 * number of characters that the photos have as data URLs.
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
 * If the app is closed after the signature, `finishReportDrafts` creates the PDF from this draft at the next start.
 * Returns the function that deletes the draft.
 */
export async function storeReportDraft({ body, params, ...rest }: ReportDocument): Promise<() => Promise<unknown>> {
  // Include the current style sheets, because others may be loaded when the PDF is created.
  const styles = [...(await readAppStyles()), ...(params.styles ?? [])];
  const { markup, photoLength } = copyWithoutPhotos(body);
  const content = JSON.stringify({ ...rest, params: { ...params, styles }, body: markup });
  // With `keep`, nothing is added to these columns. Otherwise, the draft could get the current diary entry.
  const draft = { rpidnumber: params.rp, fitype: 'Draft', fidata: content, keep: true };
  const [{ tableID: draftId }] = await file.save(draft, {
    bypass: true, // so that the draft isn't sent
    // `SELECT 1` does nothing but announce the photos, which the PDF will contain again. If the device has no space for
    // them, the database refuses the draft, so that nobody signs a report that can't be stored.
    extraStatements: [{ sql: 'SELECT 1', upcomingLength: photoLength }],
  });
  return () => file.del(draftId, { bypass: true });
}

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

/** If a PDF fails, its draft is kept for the next start of the app. */
export async function finishReportDrafts(): Promise<void> {
  for (const { tableID } of await file.getDrafts()) {
    const [draft] = await file.getByTid(tableID);
    const reportDocument = draft && (await parseDraft(draft.fidata));
    const isSigned = reportDocument && (await readSignatures(reportDocument)).size;
    const isFinished = !isSigned || (await storeAsPdf(reportDocument));
    if (isFinished) await file.del(tableID, { bypass: true });
  }
}
