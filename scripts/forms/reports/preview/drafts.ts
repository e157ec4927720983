import { readAppStyles } from '#core/pdf/engine/layout/appStyles';
import { file } from '#records/files/file';
import type { ReportDocument } from './reportDocument';
import { readSignatures, storeAsPdf } from './storedReport';

/**
 * Returns the markup of a report without the job's photos, and how long the photos are. They are large and already
 * stored, so a draft only contains the ids of their rows.
 */
function removePhotos(body: Element) {
  const copy = body.cloneNode(true) as Element;
  let photoLength = 0;
  for (const photo of copy.querySelectorAll('img[data-file]')) {
    photoLength += photo.getAttribute('src')?.length ?? 0;
    photo.removeAttribute('src');
  }
  return { markup: copy.innerHTML, photoLength };
}

/**
 * Stores a report while somebody signs it. If the app ends before the PDF is made, `finishDrafts` makes it from this
 * draft at the next start, exactly as the report was signed. Returns the function that deletes the draft.
 */
export async function storeReportDraft({ body, params, ...rest }: ReportDocument): Promise<() => Promise<unknown>> {
  // Store the current style sheets too, because the page that makes the PDF later may have loaded others.
  const styles = [...(await readAppStyles()), ...(params.styles ?? [])];
  const { markup, photoLength } = removePhotos(body);
  const fidata = JSON.stringify({ ...rest, params: { ...params, styles }, body: markup });
  const draft = { rpidnumber: params.rp, fitype: 'Draft', fidata, keep: true };
  // The PDF will contain the photos again. With their length, the database refuses the draft if the device is too full
  // for the PDF, so that nobody signs a report that can't be stored.
  const [{ tableID }] = await file.save(draft, {
    bypass: true,
    extraStatements: [{ sql: 'SELECT 1', upcomingLength: photoLength }],
  });
  return () => file.del(tableID, { bypass: true });
}

/** Restores a report from the JSON text of its draft, with the photos that the draft only names. */
async function parseDraft(draft: string): Promise<ReportDocument> {
  const { body: markup, ...rest } = JSON.parse(draft);
  const body = document.implementation.createHTMLDocument().createElement('div');
  body.innerHTML = markup;
  for (const photo of body.querySelectorAll<HTMLImageElement>('img[data-file]:not([src])')) {
    const [row] = await file.getByTid(photo.dataset.file);
    if (row) photo.src = file.getUrl(row) || '';
  }
  return { ...rest, body };
}

/**
 * Makes the PDFs of reports that were signed just before the app ended. Drafts that nobody has signed are deleted. If a
 * PDF fails, its draft is kept for the next start.
 */
export async function finishReportDrafts(): Promise<void> {
  for (const { tableID } of await file.getDrafts()) {
    const [draft] = await file.getByTid(tableID);
    const reportDocument = draft && (await parseDraft(draft.fidata));
    const isSigned = reportDocument && (await readSignatures(reportDocument)).size;
    if (!isSigned || (await storeAsPdf(reportDocument))) await file.del(tableID, { bypass: true });
  }
}
