import type { Rating } from '#database/rows';
import { getBuffer } from '#session/codes';
import { changeFile } from '../files/changeFile';
import { type FileDetails, file } from '../files/file';
import { isSignature, meaningOf } from './answerMeaning';
import { rating } from './rating';
import { inTurn, readRows, reviewOf } from './reviewRows';

/*
 * The photos and signatures of a review. Each names the row of its answer in `firef`. Who signs has seen the answers
 * above with their photos, and all others that had been given: when one of them changes, he has signed for something else.
 */

type Owned = Pick<FileDetails, 'fitable' | 'fitype' | 'firef'>;
type Answer = Pick<Rating, 'tableID'>;

export const isOfAnswer = ({ fitable, fitype }: Omit<Owned, 'firef'>): boolean =>
  fitable ? fitable.toLowerCase() === 'rating' : fitype === 'Signature';

async function filesOf(answers: readonly Answer[]): Promise<FileDetails[]> {
  if (!answers.length) return [];
  const ids = answers.map(({ tableID }) => String(tableID));
  return (await file.getDetails([{ name: 'firef', op: 'in', val: ids }])).filter(isOfAnswer);
}

const wordOf = ({ racode }: Rating): string => getBuffer('Rating', racode).record.cex;

const givenAt = ({ radateiso, ratime }: Rating): string => `${radateiso} ${ratime}`;

/** Those of the rows, in their order, that were signed for something else once this one changes. */
export function signedOver(changed: Rating, rows: readonly Rating[]): Rating[] {
  if (isSignature(wordOf(changed)) || !meaningOf(wordOf(changed)).asks) return [];
  const place = rows.indexOf(changed);
  // What was filled in beneath a signature since, such as the name, can also be put right.
  const wasSeen = (signature: Rating) =>
    !!(changed.raanswer || changed.racomments) && givenAt(changed) <= givenAt(signature);
  return rows.filter((row, at) => row.raanswer && isSignature(wordOf(row)) && (place < at || wasSeen(row)));
}

export const signaturesOf = async (answers: readonly Answer[]): Promise<FileDetails[]> =>
  (await filesOf(answers)).filter(({ fitype }) => fitype === 'Signature');

/** The pictures are kept, though no longer as answers. */
export async function setAside(signatures: readonly FileDetails[]): Promise<void> {
  for (const one of signatures) await changeFile(one, { firef: `${one.firef} earlier` });
}

/** These are to be signed anew. */
export async function takeBack(answers: readonly Answer[]): Promise<void> {
  if (!answers.length) return;
  await rating.save(answers.map(({ tableID }) => ({ tableID, raanswer: '' })));
  await setAside(await signaturesOf(answers));
}

/** For a file that was drawn on or deleted: what it was a part of has not been signed, or not any more. */
export async function fileHasChanged(changed: Owned): Promise<void> {
  if (!isOfAnswer(changed)) return;
  await inTurn(async () => {
    const [answer] = await rating.getByTid(changed.firef);
    if (!answer) return;
    const rows = await readRows(reviewOf(answer));
    const own = rows.find(({ tableID }) => tableID === answer.tableID)!;
    await takeBack(changed.fitype === 'Signature' ? [own] : signedOver(own, rows));
  });
}

/** The files of a review about a vehicle are filed under it. */
export async function moveToVehicle(answers: readonly Answer[], inid: string): Promise<void> {
  for (const one of await filesOf(answers)) if (one.inid !== inid) await changeFile(one, { inid });
}
