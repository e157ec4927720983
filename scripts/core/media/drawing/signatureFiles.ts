import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import type { File } from '#database/rows';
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

/** Returns a function that tells whether a stored signature is the requested one. */
export const createSignatureFilter =
  ({ since = '', object, paper: signedContent, ddid: entryId }: SignatureRequest) =>
  ({ ddid, fidateiso, fidesc, fimark }: Pick<File, 'ddid' | 'fidateiso' | 'fidesc' | 'fimark'>): boolean =>
    fidateiso >= since &&
    (!object || hasObjectNumber(fidesc, file.safeFileName(object))) &&
    // A signature from the day of the loading doesn't count for the delivery.
    (signedContent === undefined || (fimark === signedContent && (!entryId || !ddid || ddid === entryId)));

/** Reads the requested signatures with their pictures, oldest first. */
export async function findSignatures(request: SignatureRequest) {
  await loadFileList();
  return readFilesWithContent(filesOf(fileOwnerOf(request)).filter(createSignatureFilter(request)));
}

export const findSignature = async (request: SignatureRequest) => (await findSignatures(request)).at(0);

/**
 * Whether the office doesn't have the file yet, because its row is still pending as a new one ("A"). A pending change
 * of the row doesn't count: the office then has the file already.
 */
async function isUnsent(tableID: number): Promise<boolean> {
  const pendingChanges = await database.q({
    table: 'Sync',
    conditions: [
      { name: 'stable', op: 'key', val: 'File' },
      { name: 'sid', op: 'key', val: tableID },
      { name: 'sstatus', op: 'key', val: 'A' },
    ],
  });
  return pendingChanges.length > 0;
}

/**
 * Deletes a signature. If it was the answer to a question of a review (`ref` is then a number), the question is open
 * again. Returns false if the office already has the signature, because it can't be deleted then. `force` deletes it
 * all the same.
 */
export async function clearSignatureFile(tableID: number, ref: string, { force = false } = {}): Promise<boolean> {
  if (!force && !(await isUnsent(tableID))) {
    const text = 'This file cannot be deleted as it has already been synced to Brantlow.';
    await message.alert(text, { title: 'Cannot Delete' });
    return false;
  }
  const isReviewAnswer = /^\d+$/.test(ref);
  if (isReviewAnswer) {
    const [answer] = await rating.getByTid(ref);
    if (!answer) return false;
    await database.save('Rating', { tableID: answer.tableID, raanswer: '' });
  }
  await file.del(tableID);
  return true;
}
