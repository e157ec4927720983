import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import type { StoredFile } from '#database/rows';
import { file } from '#records/files/file';
import { rating } from '#records/reviews/rating';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { filesOf, loadFileList, readFilesWithContent } from '../stored/fileList';

/** Says which signature is needed. Drafts of documents contain this object, so its properties are stored. */
export interface SignatureRequest {
  /** What the signature belongs to: the row id of a review's answer, or the name of a report and of its box. */
  ref: string | number;
  desc: string;
  /** Whether the signature is filed under the job's number. Otherwise it is filed under the date. */
  isJob: boolean;
  /** The number of the job. The default is the current job. */
  rp?: string;
  /** The diary entry, or an empty text for none. The default is the entry that new files belong to on this page. */
  ddid?: string;
  /** An ISO date. Older signatures don't count. */
  since?: string;
  /** The number of a warehouse object. Only a signature whose description has this number counts. */
  object?: string;
  /**
   * What is signed: the fingerprint of a report's content, or the diary entry of a review. Signatures for something
   * else don't count.
   */
  paper?: string;
  inid?: string;
  riid?: string;
}

export const jobOrDayOf = ({ isJob, rp = current.removal.rnumber }: SignatureRequest): string =>
  isJob ? rp : dates.workDay();

/** Returns the keys under which the signature is found in the list of files. */
export const fileOwnerOf = (request: SignatureRequest) => ({
  rp: jobOrDayOf(request),
  type: 'Signature',
  ref: String(request.ref),
});

/**
 * Whether a description has this object's number, and not only as a part of a longer number: a signature for object 112
 * doesn't count for object 11 or 12.
 */
const hasObjectNumber = (description: string, object: string): boolean =>
  description.split(object).some((textAfter, index, parts) => {
    const isNumberInText = index > 0;
    return isNumberInText && !/^[a-z\d]/i.test(textAfter) && !/[a-z\d]$/i.test(parts[index - 1]!);
  });

/**
 * Returns a function that checks whether a stored signature is the requested one. The signature must be new enough, and
 * belong to the requested warehouse object, document and diary entry, as far as the request names them. `paper` (in the
 * request) and `fimark` (in the file) are the ID of the signed document: a hash of a report's content, or the diary
 * entry of a review. So a signature no longer counts after the report has changed.
 */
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

/** Reads the requested signatures with their pictures, oldest first. */
export async function findSignatures(request: SignatureRequest) {
  await loadFileList();
  return readFilesWithContent(filesOf(fileOwnerOf(request)).filter(createSignatureFilter(request)));
}

export const findSignature = async (request: SignatureRequest) => (await findSignatures(request)).at(0);

/**
 * Whether a file has not been uploaded to the server yet. Looks in the change log (`Sync`) for a pending entry that
 * adds the file. An entry that changes the file doesn't count, because then the server already has the file.
 */
async function isUnsent(tableID: number): Promise<boolean> {
  const pendingUploads = await database.q({
    table: 'Sync',
    conditions: [
      { name: 'stable', op: 'key', val: 'File' }, // the table of the changed row
      { name: 'sid', op: 'key', val: tableID }, // the row ID
      { name: 'sstatus', op: 'key', val: 'A' }, // "A" stands for an added row
    ],
  });
  return pendingUploads.length > 0;
}

/**
 * Deletes a signature from the device. If the signature answers a question of a review, the question becomes
 * unanswered. `ref` is the reference with which the signature is stored: the row ID of the answer, or the name of a
 * report. A signature that was already uploaded to the server is only deleted with `force`. Otherwise the user gets a
 * message, and the function returns false.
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
