import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import type { StoredFile } from '#database/rows';
import { file } from '#records/files/file';
import { rating } from '#records/reviews/rating';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { filesOf, loadFileList, readFilesWithContent } from '../stored/fileList';

/** Drafts of documents contain this object, so its properties can't be renamed. */
export interface SignatureRequest {
  /** The row ID of a review's answer, or the name of a report and of its box. */
  ref: string | number;
  desc: string;
  /** Whether the signature is filed under the job's number. Otherwise it is filed under the date. */
  isJob: boolean;
  /** The job number. The default is the current job. */
  rp?: string;
  /** The diary entry, or an empty text for none. The default is the entry that new files belong to on this page. */
  ddid?: string;
  /** An ISO date. Older signatures don't count. */
  since?: string;
  /** The number of a warehouse object. Only a signature whose description has this number counts. */
  object?: string;
  /**
   * What is signed: the fingerprint of a report's content, or the diary entry of a review. `File.fimark` of the
   * signature must be the same, so a signature doesn't count any more after the report has changed.
   */
  paper?: string;
  inid?: string;
  riid?: string;
}

export const jobOrDayOf = ({ isJob, rp = current.removal.rnumber }: SignatureRequest): string =>
  isJob ? rp : dates.workDay();

export const fileOwnerOf = (request: SignatureRequest) => ({
  rp: jobOrDayOf(request),
  type: 'Signature',
  ref: String(request.ref),
});

/** A signature for object 112 doesn't count for object 11 or 12. */
const hasObjectNumber = (description: string, object: string): boolean =>
  description.split(object).some((textAfter, index, parts) => {
    const isNumberInText = index > 0;
    return isNumberInText && !/^[a-z\d]/i.test(textAfter) && !/[a-z\d]$/i.test(parts[index - 1]!);
  });

export const createSignatureFilter =
  ({ since = '', object, paper: requestedDocumentId, ddid: requestedEntryId }: SignatureRequest) =>
  (storedFile: Pick<StoredFile, 'ddid' | 'fidateiso' | 'fidesc' | 'fimark'>): boolean => {
    const { fidateiso: date, fidesc: description, fimark: signedDocumentId, ddid: entryId } = storedFile;
    const isNewEnough = date >= since;
    const isForObject = !object || hasObjectNumber(description, file.safeFileName(object));
    if (!isNewEnough || !isForObject) return false;
    if (requestedDocumentId === undefined) return true;
    // A signature that the customer has given at the loading doesn't count for the delivery.
    const isForDiaryEntry = !requestedEntryId || !entryId || entryId === requestedEntryId;
    return signedDocumentId === requestedDocumentId && isForDiaryEntry;
  };

/** With their pictures, the oldest first. */
export async function findSignatures(request: SignatureRequest) {
  await loadFileList();
  return readFilesWithContent(filesOf(fileOwnerOf(request)).filter(createSignatureFilter(request)));
}

export const findSignature = async (request: SignatureRequest) => (await findSignatures(request)).at(0);

/** If only a change of the file is pending, the server already has the file. */
async function isUnsent(tableID: number): Promise<boolean> {
  const pendingUploads = await database.q({
    table: 'Sync',
    conditions: [
      { name: 'stable', op: 'key', val: 'File' },
      { name: 'sid', op: 'key', val: tableID },
      { name: 'sstatus', op: 'key', val: 'A' }, // added, not changed
    ],
  });
  return pendingUploads.length > 0;
}

/**
 * `ref` is the `firef` of the file. A signature that the server already has is only deleted with `force`. Otherwise the
 * user gets a message, and the result is false.
 */
export async function clearSignatureFile(tableID: number, ref: string, { force = false } = {}): Promise<boolean> {
  if (!force && !(await isUnsent(tableID))) {
    const text = 'This file cannot be deleted as it has already been synced to Brantlow.';
    await message.alert(text, { title: 'Cannot Delete' });
    return false;
  }
  const isReviewAnswer = /^\d+$/.test(ref);
  if (isReviewAnswer) {
    const [answeredQuestion] = await rating.getByTid(ref);
    if (!answeredQuestion) return false;
    await database.save('Rating', { tableID: answeredQuestion.tableID, raanswer: '' });
  }
  await file.del(tableID);
  return true;
}
