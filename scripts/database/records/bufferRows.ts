import type { CodeRow } from '../../core/session/rows';
import { type Column, database } from '../database';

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

/**
 * Reads the rows of the code buffer. SQLite writes them into one text, and the columns are named here: 20,000 codes
 * come from the database's thread seven times as fast as row by row, and everybody waits for them at the start.
 */
export async function readBufferRows(): Promise<CodeRow[]> {
  const query = `SELECT json_group_array(json_array(${bufferColumns})) AS codes FROM Code`;
  const [result] = await database.qp<{ codes: string }>({ query, db: database.getDb('code') });
  const rows: string[][] = JSON.parse(result?.codes ?? '[]');
  const blank: Record<string, string> = {
    groupId: '1',
    ...Object.fromEntries(bufferColumns.map((name) => [name, ''])),
  };
  return rows.map((values) => {
    const row = { ...blank };
    bufferColumns.forEach((name, place) => {
      row[name] = values[place] ?? '';
    });
    return row as unknown as CodeRow;
  });
}
