import { type Column, database } from '#database/database';
import type { CodesByType } from '#session/codeBuffer';
import type { CodeRow } from '#session/rows';

/** What the screens read from memory; a read of the table gives the rest. */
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

const blank = Object.fromEntries([['groupId', '1'], ...bufferColumns.map((name) => [name, ''])]);

const rowsOf = (codes: string): CodeRow[] =>
  (JSON.parse(codes) as (string | null)[][]).map((values) => {
    const row = { ...blank };
    bufferColumns.forEach((name, place) => {
      row[name] = values[place] ?? '';
    });
    return row as unknown as CodeRow;
  });

/**
 * Reads the rows of the code buffer. SQLite writes each kind into one text, and the columns are named here: 20,000 codes
 * come from the database's thread seven times as fast as row by row, and everybody waits for them at the start.
 */
export async function readCodesByType(): Promise<CodesByType> {
  const query = `SELECT ctype, json_group_array(json_array(${bufferColumns})) AS codes FROM Code GROUP BY ctype`;
  const [kinds, branches] = await Promise.all([
    database.qp<{ ctype: string; codes: string }>({ query, db: database.getDb('code') }),
    // Branches are few, and come whole: the depot's fence needs the address, and a question may name any column.
    database.q({ table: 'Code', conditions: [{ name: 'ctype', op: 'eq', val: 'Branch' }], order: 'tableID' }),
  ]);
  return kinds.map(({ ctype, codes }) => [ctype, () => (ctype === 'Branch' ? branches : rowsOf(codes))] as const);
}
