import type { Rating } from '#database/rows';
import { changeFile } from '../files/changeFile';
import { type FileDetails, file } from '../files/file';
import { rating } from './rating';

/* The photos and signatures of a review. Each names the row of its answer in `firef`. */

type Owned = Pick<FileDetails, 'fitable' | 'fitype' | 'firef'>;

export const isReviewFile = ({ fitable, fitype }: Omit<Owned, 'firef'>): boolean =>
  fitable ? fitable.toLowerCase() === 'rating' : fitype === 'Signature';

/** For a file that was deleted: without his signature, nobody has signed. */
export async function clearSignedAnswer(deleted: Owned): Promise<void> {
  if (deleted.fitype !== 'Signature' || !isReviewFile(deleted)) return;
  for (const { tableID } of await rating.getByTid(deleted.firef)) await rating.save({ tableID, raanswer: '' });
}

/** The files of a review about a vehicle are filed under it. */
export async function moveFilesToVehicle(answers: readonly Pick<Rating, 'tableID'>[], inid: string): Promise<void> {
  const ids = answers.map(({ tableID }) => String(tableID));
  const files = await file.getDetails([{ name: 'firef', op: 'in', val: ids }]);
  for (const one of files.filter(isReviewFile)) if (one.inid !== inid) await changeFile(one, { inid });
}
