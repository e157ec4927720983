import type { Rating } from '#database/rows';
import { changeFile } from '../files/changeFile';
import { type FileDetails, file } from '../files/file';
import { rating } from './rating';

/* The photos and signatures of a review. Each has the row id of its answer in the column `firef`. */

type FileWithAnswer = Pick<FileDetails, 'fitable' | 'fitype' | 'firef'>;

export const isReviewFile = ({ fitable, fitype }: Omit<FileWithAnswer, 'firef'>): boolean =>
  fitable ? fitable.toLowerCase() === 'rating' : fitype === 'Signature';

/** Clears the answer to which a deleted signature belongs, because the question is then no longer signed. */
export async function clearSignedAnswer(deletedFile: FileWithAnswer): Promise<void> {
  if (deletedFile.fitype !== 'Signature' || !isReviewFile(deletedFile)) return;
  for (const { tableID } of await rating.getByTid(deletedFile.firef)) await rating.save({ tableID, raanswer: '' });
}

/**
 * Files the photos and signatures of a review under a vehicle, when the user has answered which one the review is
 * about.
 */
export async function moveFilesToVehicle(
  answers: readonly Pick<Rating, 'tableID'>[],
  vehicleId: string,
): Promise<void> {
  const answerIds = answers.map(({ tableID }) => String(tableID));
  const files = await file.getDetails([{ name: 'firef', op: 'in', val: answerIds }]);
  for (const reviewFile of files.filter(isReviewFile)) {
    if (reviewFile.inid !== vehicleId) await changeFile(reviewFile, { inid: vehicleId });
  }
}
