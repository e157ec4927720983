import { database } from '#database/database';
import type { StoredFile } from '#database/rows';

/*
 * Each PDF that the app creates has a fingerprint in the column `fimark`. The app compares fingerprints to find out
 * whether the same document already exists. A fingerprint has several parts, separated by spaces:
 * - a hash of the document's text,
 * - "signed" if it contains signed answers to questions,
 * - the ID of each signature at its end,
 * - "sent" if the PDF was attached to a message.
 *
 * Fingerprints are never sent to the server. A PDF without a fingerprint is never replaced.
 */
type FileWithFingerprint = Pick<StoredFile, 'tableID' | 'fimark'>;

const SENT = ' sent';

export const SIGNED_SUFFIX = ' signed';

/**
 * A PDF with signed answers is also found without "signed", because the app can't determine later where the answers
 * were signed.
 */
export const findSameDocument = <Row extends FileWithFingerprint>(
  rows: readonly Row[],
  fingerprint: string,
): Row | undefined =>
  rows.findLast(({ fimark: storedFingerprint }) => {
    const withoutSent = storedFingerprint.replace(SENT, '');
    return withoutSent === fingerprint || withoutSent.replace(SIGNED_SUFFIX, '') === fingerprint;
  });

/**
 * Returns the same document with fewer signatures or, if there is none, any version without signatures. A PDF that was
 * sent is never replaced, because a new fingerprint never has the part "sent".
 */
export function findReplacedDocument<Row extends FileWithFingerprint>(
  rows: readonly Row[],
  newFingerprint: string,
): Row | undefined {
  // The earlier version may have the part "signed" or not.
  const newParts = (newFingerprint + SIGNED_SUFFIX).split(' ');
  const isEarlierVersion = ({ fimark: fingerprint }: FileWithFingerprint) =>
    fingerprint.split(' ').every((part) => newParts.includes(part));
  const isUnsigned = ({ fimark: fingerprint }: FileWithFingerprint) => /^\S+$/.test(fingerprint);
  return rows.findLast(isEarlierVersion) ?? rows.findLast(isUnsigned);
}

/** A document that somebody has received must not be replaced any more. `ids` are the row IDs of all attached files. */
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
