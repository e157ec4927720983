import { appStyles } from '#core/pdf/engine/layout/appStyles';
import { file } from '#records/files/file';
import type { Paper } from './paper';
import { signaturesOf, storePaper } from './storedReport';

/** The job's photos weigh megabytes and are stored already: a draft only names their rows. */
function withoutPhotos(body: Element): string {
  const copy = body.cloneNode(true) as Element;
  for (const photo of copy.querySelectorAll('img[data-file]')) photo.removeAttribute('src');
  return copy.innerHTML;
}

/**
 * Keeps a paper while it is under the pen: should the app end between the signature and its PDF, the paper is still there as
 * it was signed. Answers what is to be done once it is filed.
 */
export async function keepDraft({ body, params, ...paper }: Paper): Promise<() => Promise<unknown>> {
  // The page that prints it may have loaded other sheets.
  const styles = [...(await appStyles()), ...(params.styles ?? [])];
  const fidata = JSON.stringify({ ...paper, params: { ...params, styles }, body: withoutPhotos(body) });
  const draft = { rpidnumber: params.rp, fitype: 'Draft', fidata, keep: true };
  const [{ tableID }] = await file.save(draft, { bypass: true });
  return () => file.del(tableID, { bypass: true });
}

async function paperIn(draft: string): Promise<Paper> {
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
    const isSigned = paper && (await signaturesOf(paper)).size;
    if (!isSigned || (await storePaper(paper))) await file.del(tableID, { bypass: true });
  }
}
