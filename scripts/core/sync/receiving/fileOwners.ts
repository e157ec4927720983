import { database } from '#database/database';
import type { Rating } from '#database/rows';
import { type FileSummary, file } from '#records/files/file';
import { isReviewFile } from '#records/reviews/answerFiles';
import { keyOrBlank } from '#values/varcheck';
import { isSameSession, type SyncRun } from '../run/run';
import type { ReceivedTables } from '../wire/reply';

/*
 * A photo or signature refers to its owner, which is an item or a review's answer, by the owner's row ID. When a
 * colleague's photo arrives, this is the row ID on the colleague's phone. Here, another row may have it. So the owner
 * is searched for by other properties of the file, and the reference is corrected.
 */

type Answer = Pick<Rating, 'tableID' | 'rpidnumber' | 'ratype' | 'racode' | 'ddid' | 'riid'>;

/**
 * Whether an answer belongs to the job or day of a file. A review of a day may have copies, such as "2026-03-01-1".
 * Their files are under the day itself. The review of a diary entry without a job has neither.
 */
const isOfJobOrDay = (jobOrDay: string, { rpidnumber }: Answer): boolean =>
  !rpidnumber || rpidnumber === jobOrDay || rpidnumber.startsWith(`${jobOrDay}-`);

/**
 * Whether a file shows the answer to this question. A signature has the question in its description, a photo its code.
 */
const isFileOfQuestion = ({ fitype, fidesc, fiitem }: FileSummary, { ratype, racode }: Answer): boolean =>
  fitype === 'Signature' ? fidesc === file.safeFileName(`${ratype}-${racode}`) : fiitem === racode;

/**
 * Returns the photos and signatures of reviews that refer to a wrong answer, with the row ID of the right one. A file
 * refers to its answer by the row ID (`firef`). If a colleague has created the file, this is the ID on the colleague's
 * phone, where the rows have other IDs.
 */
async function findMislinkedReviewFiles({ db }: SyncRun) {
  const summaries = await file.readSummaries();
  const reviewFiles = summaries.filter((summary) => isReviewFile(summary) && /^\d*$/.test(summary.firef));
  if (!reviewFiles.length) return [];
  const filesWithItem = await database.q({
    table: 'File',
    fields: ['tableID', 'riid'],
    conditions: [{ name: 'tableID', op: 'in', val: reviewFiles.map(({ tableID }) => tableID) }],
    db,
  });
  const itemKeysByFile = new Map(filesWithItem.map(({ tableID, riid }) => [tableID, keyOrBlank(riid)]));
  const fields = ['tableID', 'rpidnumber', 'ratype', 'racode', 'ddid', 'riid'] as const;
  const answers = await database.q({ table: 'Rating', fields, db });
  const answersById = new Map(answers.map((answer) => [String(answer.tableID), answer]));
  return reviewFiles.flatMap((reviewFile) => {
    const { tableID, firef: linkedAnswerId, fitype, rpidnumber: jobOrDay, ddid: entryId } = reviewFile;
    const isOwner = (answer: Answer) =>
      isOfJobOrDay(jobOrDay, answer) &&
      keyOrBlank(answer.ddid) === keyOrBlank(entryId) &&
      keyOrBlank(answer.riid) === itemKeysByFile.get(tableID) &&
      isFileOfQuestion(reviewFile, answer);
    const linkedAnswer = answersById.get(linkedAnswerId);
    if (linkedAnswer && isOwner(linkedAnswer)) return [];
    const owner = answers.find(isOwner);
    // A signature without an owner keeps its reference, because its description may have been changed since.
    const idWithoutOwner = fitype === 'Signature' ? linkedAnswerId : '';
    const ownerId = owner ? String(owner.tableID) : idWithoutOwner;
    return ownerId === linkedAnswerId ? [] : [{ tableID, firef: ownerId }];
  });
}

/**
 * Returns the photos of items that refer to a wrong item, with the row ID of the right one. A photo refers to its item
 * by the row ID (`fiitem`), which differs on each phone. So the item is found by the office's key (`riid`), which is
 * sent with its photos (`fimref`).
 */
async function findMislinkedItemPhotos({ db }: SyncRun) {
  const photos = await database.qp<{ tableID: number; fiitem: string; owner: string }>({
    query: `SELECT tableID, fiitem, coalesce((SELECT CAST(tableID AS TEXT) FROM Remcost
        WHERE riid = File.fimref AND rpidnumber = File.rpidnumber ORDER BY tableID = File.fiitem DESC LIMIT 1), '') AS owner
      FROM File WHERE fimref NOT IN ('', '0') AND lower(fitable) = 'remcost'`,
    db,
  });
  return photos.flatMap(({ tableID, fiitem: linkedItemId, owner }) =>
    owner === linkedItemId ? [] : [{ tableID, fiitem: owner }],
  );
}

/**
 * Corrects which item or answer each photo and signature belongs to. This is needed when the office has sent files, or
 * rows to which files belong that were received earlier.
 */
export async function relinkFiles(run: SyncRun, receivedTables: ReceivedTables): Promise<void> {
  const hasFilesOrOwners = ['File', 'Rating', 'Reminvent'].some((table) => receivedTables[table]?.length);
  if (!hasFilesOrOwners || !isSameSession(run)) return;
  const relinkedFiles = [...(await findMislinkedReviewFiles(run)), ...(await findMislinkedItemPhotos(run))];
  if (relinkedFiles.length) await database.save('File', relinkedFiles, { db: run.db, bypass: true });
}
