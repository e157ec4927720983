import { database } from '#database/database';
import type { File } from '#database/rows';

/*
 * Each PDF that the app makes has a fingerprint in the column `fimark`. By it, the app finds out whether it has made
 * the same document before. The fingerprint has several parts with spaces between:
 * - a hash of the document's text,
 * - "signed" if it contains signed answers to questions,
 * - the id of each signature at its end,
 * - "sent" if the PDF was attached to a message.
 *
 * Fingerprints are never sent to the office. A PDF without one is never replaced.
 */
type FileWithFingerprint = Pick<File, 'tableID' | 'fimark'>;

const SENT = ' sent';

/** Is added to a fingerprint if the answers in the document are signed. */
export const SIGNED_SUFFIX = ' signed';

/**
 * Returns the PDF with this fingerprint. A PDF with signed answers is also found without the suffix, because the app
 * can't tell later where the answers were signed.
 */
export const findSameDocument = <Row extends FileWithFingerprint>(
  rows: readonly Row[],
  fingerprint: string,
): Row | undefined =>
  rows.findLast(({ fimark }) => {
    const storedFingerprint = fimark.replace(SENT, '');
    return storedFingerprint === fingerprint || storedFingerprint.replace(SIGNED_SUFFIX, '') === fingerprint;
  });

/**
 * Returns the PDF that is replaced by a new one: the same document with fewer signatures, or otherwise one that nobody
 * has signed. A PDF that was sent is never replaced.
 */
export function findReplacedDocument<Row extends FileWithFingerprint>(
  rows: readonly Row[],
  fingerprint: string,
): Row | undefined {
  const newParts = (fingerprint + SIGNED_SUFFIX).split(' ');
  const hasNoOtherParts = ({ fimark }: FileWithFingerprint) =>
    fimark.split(' ').every((part) => newParts.includes(part));
  // A fingerprint with only one part is that of an unsigned PDF.
  return rows.findLast(hasNoOtherParts) ?? rows.findLast(({ fimark }) => /^\S+$/.test(fimark));
}

/** Marks PDFs as sent, because a document that somebody has received must not change any more. */
export const markDocumentsAsSent = (ids: readonly (number | string)[] = []): Promise<unknown> =>
  database.delm({
    statements: [
      {
        sql: `UPDATE File SET fimark = fimark || '${SENT}'
          WHERE tableID IN (SELECT value FROM json_each(?)) AND fitable = 'Reports' AND fimark NOT LIKE '%${SENT}'`,
        values: [JSON.stringify(ids.map(Number))],
      },
    ],
  });
