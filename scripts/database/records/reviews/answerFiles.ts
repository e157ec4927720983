import type { StoredAnswer } from '#database/rows';
import { changeFile } from '../files/changeFile';
import { type FileDetails, file } from '../files/file';
import { rating } from './rating';

/*
 * The photos and signatures of a review, such as the check of a vehicle. The column `firef` of a file contains the row
 * ID of the answer to which the file belongs.
 */

type FileWithAnswer = Pick<FileDetails, 'fitable' | 'fitype' | 'firef'>;

/** Signatures have no table. Those of reports count as well, but their `firef` isn't the row ID of an answer. */
export const isReviewFile = ({ fitable: table, fitype: type }: Omit<FileWithAnswer, 'firef'>): boolean =>
  table ? table.toLowerCase() === 'rating' : type === 'Signature';

/** After its signature was deleted, the question has to be signed again. */
export async function clearSignedAnswer(deletedFile: FileWithAnswer): Promise<void> {
  const { fitype: type, firef: answerId } = deletedFile;
  if (type !== 'Signature' || !isReviewFile(deletedFile)) return;
  for (const { tableID } of await rating.getByTid(answerId)) await rating.save({ tableID, raanswer: '' });
}

/** Is called when the user has answered which vehicle the review is about. `answers` are all answers of the review. */
export async function moveFilesToVehicle(
  answers: readonly Pick<StoredAnswer, 'tableID'>[],
  vehicleId: string,
): Promise<void> {
  const answerIds = answers.map(({ tableID }) => String(tableID));
  const files = await file.getDetails([{ name: 'firef', op: 'in', val: answerIds }]);
  for (const reviewFile of files.filter(isReviewFile)) {
    if (reviewFile.inid !== vehicleId) await changeFile(reviewFile, { inid: vehicleId });
  }
}
