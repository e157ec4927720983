import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import type { File } from '#database/rows';
import { file } from '#records/files/file';
import { rating } from '#records/reviews/rating';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { filesOf, loadFileList, readWithContent } from '../stored/fileList';

export interface SignatureRequest {
  /** Whose signature: a review answer's row id, or a report's name with its box. */
  ref: string | number;
  desc: string;
  /** Filed under the current job's number; otherwise under the day's. */
  isJob: boolean;
  /** The job, where that is not the current one. */
  rp?: string;
  /** The diary entry, or empty for none, where the screen that shows now has no say in it. */
  ddid?: string;
  /** Only one of this day or later counts as given. */
  since?: string;
  /** Only one whose description holds this text counts as given. */
  object?: string;
  /** What is signed: only a signature that was given for it on this phone counts. */
  paper?: string;
  inid?: string;
  riid?: string;
}

export const jobOrDayOf = ({ isJob, rp = current.removal.rnumber }: SignatureRequest): string =>
  isJob ? rp : dates.workDay();

/** Where such a signature is filed. */
export const fileOwnerOf = (request: SignatureRequest) => ({
  rp: jobOrDayOf(request),
  type: 'Signature',
  ref: String(request.ref),
});

/** As a whole: who signed for object 112 has not signed for object 11 or 12. */
const names = (description: string, object: string): boolean =>
  description
    .split(object)
    .some((after, place, parts) => place > 0 && !/^[a-z\d]/i.test(after) && !/[a-z\d]$/i.test(parts[place - 1]!));

export const createSignatureFilter =
  ({ since = '', object, paper, ddid: visit }: SignatureRequest) =>
  ({ ddid, fidateiso, fidesc, fimark }: Pick<File, 'ddid' | 'fidateiso' | 'fidesc' | 'fimark'>): boolean =>
    fidateiso >= since &&
    (!object || names(fidesc, file.safeFileName(object))) &&
    // Who signed at the loading has not signed for the delivery.
    (paper === undefined || (fimark === paper && (!visit || !ddid || ddid === visit)));

/** The stored signatures that the request means, oldest first and with their pictures. */
export async function findSignatures(request: SignatureRequest) {
  await loadFileList();
  return readWithContent(filesOf(fileOwnerOf(request)).filter(createSignatureFilter(request)));
}

export const findSignature = async (request: SignatureRequest) => (await findSignatures(request)).at(0);

/** A later change waits in the log too, but then the office has the signature already. */
async function isUnsent(tableID: number): Promise<boolean> {
  const entries = await database.q({
    table: 'Sync',
    conditions: [
      { name: 'stable', op: 'key', val: 'File' },
      { name: 'sid', op: 'key', val: tableID },
      { name: 'sstatus', op: 'key', val: 'A' },
    ],
  });
  return entries.length > 0;
}

/** Deletes a signature that the office has not got yet, and takes back the answer that it gave. Answers whether. */
export async function clearSignatureFile(tableID: number, ref: string, { force = false } = {}): Promise<boolean> {
  if (!force && !(await isUnsent(tableID))) {
    const text = 'This file cannot be deleted as it has already been synced to Brantlow.';
    await message.alert(text, { title: 'Cannot Delete' });
    return false;
  }
  if (/^\d+$/.test(ref)) {
    const [answer] = await rating.getByTid(ref);
    if (!answer) return false;
    await database.save('Rating', { tableID: answer.tableID, raanswer: '' });
  }
  await file.del(tableID);
  return true;
}
