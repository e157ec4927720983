import { readAppStyles } from '#core/pdf/engine/layout/appStyles';
import { file } from '#records/files/file';
import type { ReportDocument } from './reportDocument';
import { readSignatures, storeAsPdf } from './storedReport';

/** The job's photos weigh megabytes and are stored already: a draft only names their rows. */
function withoutPhotos(body: Element) {
  const copy = body.cloneNode(true) as Element;
  let weight = 0;
  for (const photo of copy.querySelectorAll('img[data-file]')) {
    weight += photo.getAttribute('src')?.length ?? 0;
    photo.removeAttribute('src');
  }
  return { markup: copy.innerHTML, weight };
}

/**
 * Keeps a paper while it is under the pen: should the app end between the signature and its PDF, the paper is still there as
 * it was signed. Answers what is to be done once it is filed.
 */
export async function storeDraft({ body, params, ...paper }: ReportDocument): Promise<() => Promise<unknown>> {
  // The page that prints it may have loaded other sheets.
  const styles = [...(await readAppStyles()), ...(params.styles ?? [])];
  const { markup, weight } = withoutPhotos(body);
  const fidata = JSON.stringify({ ...paper, params: { ...params, styles }, body: markup });
  const draft = { rpidnumber: params.rp, fitype: 'Draft', fidata, keep: true };
  // The PDF will have them: nobody is to sign a paper for which there is no room.
  const [{ tableID }] = await file.save(draft, {
    bypass: true,
    extraStatements: [{ sql: 'SELECT 1', upcomingLength: weight }],
  });
  return () => file.del(tableID, { bypass: true });
}

async function paperIn(draft: string): Promise<ReportDocument> {
  const { body: markup, ...paper } = JSON.parse(draft);
  const body = document.implementation.createHTMLDocument().createElement('div');
  body.innerHTML = markup;
  for (const photo of body.querySelectorAll<HTMLImageElement>('img[data-file]:not([src])')) {
    const [row] = await file.getByTid(photo.dataset.file);
    if (row) photo.src = file.getUrl(row) || '';
  }
  return { ...paper, body };
}

/** Prints what was signed when the app ended before its PDF was made. */
export async function finishDrafts(): Promise<void> {
  for (const { tableID } of await file.getDrafts()) {
    const [draft] = await file.getByTid(tableID);
    const paper = draft && (await paperIn(draft.fidata));
    const isSigned = paper && (await readSignatures(paper)).size;
    if (!isSigned || (await storeAsPdf(paper))) await file.del(tableID, { bypass: true });
  }
}
