import { appStyles } from '#core/pdf/engine/layout/appStyles';
import { file } from '#records/files/file';
import { dates } from '#values/time/dates';
import type { Paper } from './paper';
import { countSignatures, storePaper } from './storedReport';

/** Never sent, and gone as soon as the paper is printed with all its signatures. */
const TYPE = 'Draft';

/** So long, colleagues who work without a network may send a signature. */
const DAYS = 7;

/**
 * Keeps a paper that is about to be signed. Should the app end between the signature and its PDF, the paper is still
 * there as it was signed, whatever has changed in the job since. So it is when the same paper is signed on another phone.
 */
export async function keepDraft({ body, params, ...paper }: Paper): Promise<void> {
  const { mark } = paper;
  if ((await file.getDetails({ type: TYPE, ref: mark })).length) return;
  // The page that prints it may have loaded other sheets.
  const styles = [...(await appStyles()), ...(params.styles ?? [])];
  const fidata = JSON.stringify({ ...paper, params: { ...params, styles }, body: body.innerHTML });
  await file.save({ rpidnumber: params.rp, fitype: TYPE, firef: mark, fidata, keep: true }, { bypass: true });
}

/** For a paper that is printed as it stands. One that still lacks a signature may be under the pen just now. */
export async function dropDraft(paper: Paper): Promise<void> {
  const isOpen = (await countSignatures(paper)) < Object.keys(paper.requests).length;
  if (isOpen && paper.day > dates.toIso(dates.inDays(-DAYS))) return;
  await file.del(paper.mark, { column: 'firef', bypass: true });
}

function paperIn(draft: string): Paper {
  const { body: markup, ...paper } = JSON.parse(draft);
  const body = document.implementation.createHTMLDocument().createElement('div');
  body.innerHTML = markup;
  // It may have been signed on the evening before.
  for (const request of Object.values<{ today?: boolean }>(paper.requests)) request.today = false;
  return { ...paper, body };
}

/** Prints what was signed when the app ended before its PDF was made, and what colleagues have signed since. */
export async function finishDrafts(): Promise<void> {
  for (const { fidata } of await file.get({ type: TYPE })) {
    const paper = paperIn(fidata);
    if (!(await countSignatures(paper)) || (await storePaper(paper))) await dropDraft(paper);
  }
}
