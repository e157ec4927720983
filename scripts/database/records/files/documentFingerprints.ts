import { database } from '#database/database';
import type { File } from '#database/rows';

/*
 * By its mark (`fimark`) this phone knows a PDF that it has made: a word for what the paper says, whether its questions were
 * signed on it, one for each signature beneath, and at last whether it went along with a message. No mark leaves the phone,
 * and a PDF without one is never replaced.
 */
type Marked = Pick<File, 'tableID' | 'fimark'>;

const SENT = ' sent';

/** Among its questions. A later look can't tell where they were signed, and asks for the same paper without this word. */
export const SIGNED_SUFFIX = ' signed';

/** The PDF that is this very paper. */
export const findSameDocument = <Row extends Marked>(rows: readonly Row[], mark: string): Row | undefined =>
  rows.findLast(({ fimark }) => {
    const own = fimark.replace(SENT, '');
    return own === mark || own.replace(SIGNED_SUFFIX, '') === mark;
  });

/** The PDF in whose place the new one comes: the same paper with fewer signatures, or else one that nobody has signed. */
export function findReplacedDocument<Row extends Marked>(rows: readonly Row[], mark: string): Row | undefined {
  const words = (mark + SIGNED_SUFFIX).split(' ');
  const isSame = ({ fimark }: Marked) => fimark.split(' ').every((word) => words.includes(word));
  return rows.findLast(isSame) ?? rows.findLast(({ fimark }) => /^\S+$/.test(fimark));
}

/** What somebody is sent stays as it is. */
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
