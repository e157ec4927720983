import { database } from '#database/database';
import type { Rating } from '#database/rows';
import type { FileDetails } from '#records/files/file';
import { setAside, signaturesOf, signedOver, takeBack } from '#records/reviews/answerFiles';
import { rating } from '#records/reviews/rating';
import { inTurn, readRows, reviewOf } from '#records/reviews/reviewRows';
import { isHere, type Run } from '../engine/run';
import type { ReceivedTables } from './reply';

/*
 * A customer signs for the answers that he sees on one phone. Where a colleague has given others meanwhile, they are
 * not signed.
 */

/** A review as it was signed, with the pictures. */
interface Signed {
  rows: Rating[];
  pictures: FileDetails[];
}

async function readReviews(after = 0): Promise<Signed[]> {
  const given = await rating.get([
    { name: 'raanswer', op: 'key', val: 'Signed' },
    { name: 'tableID', op: 'gt', val: after },
  ]);
  const reviews = new Map(given.map((row) => [JSON.stringify(reviewOf(row)), reviewOf(row)]));
  return Promise.all(
    [...reviews.values()].map(async (review) => {
      const rows = (await readRows(review)).filter(({ tableID }) => tableID > after);
      return { rows, pictures: await signaturesOf(rows) };
    }),
  );
}

/** Takes back the signatures under which the answers have changed. One that was given since stands for the new answers. */
async function follow({ rows, pictures }: Signed): Promise<void> {
  if (!rows[0]) return;
  const now = new Map((await readRows(reviewOf(rows[0]))).map((row) => [row.racode, row]));
  const changed = (...columns: (keyof Rating)[]) =>
    rows.filter((row) => {
      const other = now.get(row.racode);
      return !!other && columns.some((column) => row[column] !== other[column]);
    });
  const renewed = changed('raanswer', 'radateiso', 'ratime');
  const lost = new Set(changed('raanswer', 'racomments').flatMap((row) => signedOver(row, rows)));
  await takeBack([...lost].filter((row) => !renewed.includes(row)).map(({ racode }) => now.get(racode)!));
  const ids = new Set(renewed.map(({ tableID }) => String(tableID)));
  await setAside(pictures.filter(({ firef }) => ids.has(firef)));
}

/** Remembers what is signed here before a reply with answers is stored. */
export async function readSigned(run: Run, { Rating: answers }: ReceivedTables) {
  if (!answers?.length || !isHere(run)) return undefined;
  const [last] = await database.getLast('Rating');
  const signed = await readReviews();
  return {
    /** The same of the reviews that have come, before they are brought together with those that were here. */
    async addNew(): Promise<void> {
      if (isHere(run)) signed.push(...(await readReviews(last?.tableID)));
    },
    async follow(): Promise<void> {
      for (const review of signed) await inTurn(async () => isHere(run) && follow(review));
    },
  };
}
