import { appStyles } from '#core/pdf/engine/layout/appStyles';
import { file } from '#records/files/file';
import type { Paper } from './paper';
import { isSigned, storePaper } from './storedReport';

/** Never sent, and gone as soon as the paper is printed. */
const TYPE = 'Draft';

/**
 * Keeps a paper that is about to be signed. Should the app end between the signature and its PDF, the paper is still
 * there as it was signed, whatever has changed in the job since.
 */
export async function keepDraft({ body, params, ...paper }: Paper): Promise<void> {
  // The page that prints it may have loaded other sheets.
  const styles = [...(await appStyles()), ...(params.styles ?? [])];
  const fidata = JSON.stringify({ ...paper, params: { ...params, styles }, body: body.innerHTML });
  await file.save({ fitype: TYPE, firef: paper.mark, fidata, keep: true }, { bypass: true });
}

export const dropDraft = ({ mark }: Paper): Promise<number> => file.del(mark, { column: 'firef', bypass: true });

function paperIn(draft: string): Paper {
  const { body: markup, ...paper } = JSON.parse(draft);
  const body = document.implementation.createHTMLDocument().createElement('div');
  body.innerHTML = markup;
  // It may have been signed on the evening before.
  for (const request of Object.values<{ today?: boolean }>(paper.requests)) request.today = false;
  return { ...paper, body };
}

/** Prints what was signed when the app ended before its PDF was made. */
export async function finishDrafts(): Promise<void> {
  for (const { fidata } of await file.get({ type: TYPE })) {
    const paper = paperIn(fidata);
    if (!(await isSigned(paper)) || (await storePaper(paper))) await dropDraft(paper);
  }
}
