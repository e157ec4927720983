import { type Column, database } from '#database/database';
import type { CodesByType } from '#session/codeBuffer';
import type { CodeRow } from '#session/rows';

/** The columns of the codes that are kept in memory. Pages that need other columns read them from the table. */
const bufferColumns = [
  'tableID',
  'rowid',
  'cbranch',
  'ctype',
  'ccode',
  'cdesc',
  'cdiary',
  'csort',
  'cnumber',
  'ckeyaction',
  'cvalue',
  'cprogram',
  'cdomtypes',
  'ccorporate',
  'cprogramtype',
  'cjobtypes',
  'cmethod',
  'cpackfilter',
  'cex',
  'cextypes',
  'csendanswers',
  'csendmessage',
  'cwrap',
  'cpackvolused',
  'cmeters',
  'cwidth',
  'cdepth',
  'cheight',
  'ckgs',
  'clbs',
  'ccomments',
  'cshort',
  'ciscomment',
  'cistask',
  'cisappt',
  'ccost',
  'cdefault',
  'csendtype',
  'csendto',
  'csendcomment',
  'cemail',
  'cphone',
  'cbranches',
  'cpacktype',
  'cinventtype',
  'cprice',
  'cdiaryname',
  'cshowbrch',
  'cshowcc',
  'ccarton',
  'cdefaultview',
  'cdefapply',
  'cmodel',
  'ccolour',
  'cserial',
  'ciso',
  'cspecial',
  'cprojno',
  'csidemark',
  'csource',
  'projnolabel',
  'sidemarklabel',
  'sourcelabel',
] as const satisfies Column<'Code'>[];

const emptyRow = Object.fromEntries([['groupId', '1'], ...bufferColumns.map((column) => [column, ''])]);

/** Creates the rows from the JSON text of the query below, which has only the values of each row. */
const parseRows = (json: string): CodeRow[] =>
  (JSON.parse(json) as (string | null)[][]).map((values) => {
    const row = { ...emptyRow };
    bufferColumns.forEach((column, index) => {
      row[column] = values[index] ?? '';
    });
    return row as unknown as CodeRow;
  });

/**
 * Reads the office's codes that are kept in memory, by their types. The database returns one JSON text for each type,
 * without the names of the columns. For 20,000 codes this is seven times as fast as reading row by row, and the user
 * waits for it whenever the app starts.
 */
export async function readCodesByType(): Promise<CodesByType> {
  const query = `SELECT ctype, json_group_array(json_array(${bufferColumns})) AS codes FROM Code GROUP BY ctype`;
  const [codeTypes, branches] = await Promise.all([
    database.qp<{ ctype: string; codes: string }>({ query, db: database.getDb('code') }),
    // Branches have all columns, because the app needs their addresses, and a question may use any column.
    database.q({ table: 'Code', conditions: [{ name: 'ctype', op: 'eq', val: 'Branch' }], order: 'tableID' }),
  ]);
  return codeTypes.map(
    ({ ctype, codes }) => [ctype, () => (ctype === 'Branch' ? branches : parseRows(codes))] as const,
  );
}
