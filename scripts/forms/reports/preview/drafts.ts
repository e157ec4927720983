import { appStyles } from '#core/pdf/engine/layout/appStyles';
import { file } from '#records/files/file';
import type { Paper } from './paper';
import { signaturesOf, storePaper } from './storedReport';

/**
 * Keeps a paper while it is under the pen: should the app end between the signature and its PDF, the paper is still there as
 * it was signed. Answers what is to be done once it is filed.
 */
export async function keepDraft({ body, params, ...paper }: Paper): Promise<() => Promise<unknown>> {
  // The page that prints it may have loaded other sheets.
  const styles = [...(await appStyles()), ...(params.styles ?? [])];
  const fidata = JSON.stringify({ ...paper, params: { ...params, styles }, body: body.innerHTML });
  const draft = { rpidnumber: params.rp, fitype: 'Draft', fidata, keep: true };
  const [{ tableID }] = await file.save(draft, { bypass: true });
  return () => file.del(tableID, { bypass: true });
}

function paperIn(draft: string): Paper {
  const { body: markup, ...paper } = JSON.parse(draft);
  const body = document.implementation.createHTMLDocument().createElement('div');
  body.innerHTML = markup;
  return { ...paper, body };
}

/** Prints what was signed when the app ended before its PDF was made. */
export async function finishDrafts(): Promise<void> {
  for (const { tableID } of await file.getDrafts()) {
    const [draft] = await file.getByTid(tableID);
    const paper = draft && paperIn(draft.fidata);
    const isSigned = paper && (await signaturesOf(paper)).size;
    if (!isSigned || (await storePaper(paper))) await file.del(tableID, { bypass: true });
  }
}
