import type { TableName } from '#database/database';
import type { AppEvents } from '#session/events';
import type { Run } from '../engine/run';
import type { Incoming } from '../receiving/incoming';
import { isBlank } from '../receiving/keys';
import { isSameWork } from './sameWork';
import { readWaiting } from './waiting';

/*
 * A colleague's new row may say what a new one says that waits here to be sent. Only people know whether both count: the
 * user reads of it.
 */

type Row = Readonly<Record<string, string>>;

interface Kind {
  table: TableName;
  columns: readonly string[];
  /** Which rows are meant at all. */
  isOne(row: Row): boolean;
  isTwice(own: Row, theirs: Row): boolean;
  /** What the user reads of his own. */
  name: string;
  title: string;
  text: string;
}

const areAlike = (own: Row, theirs: Row, ...columns: string[]): boolean =>
  columns.every((column) => own[column] === theirs[column]);

const kinds: readonly Kind[] = [
  {
    table: 'Remcost',
    columns: ['ddid', 'inid', 'rctype', 'rcdesc', 'rcdateiso', 'rcunique', 'rcstart', 'rcfinish'],
    isOne: ({ rctype, ddid, inid }) => rctype === 'Labour' && !isBlank(ddid) && !isBlank(inid),
    // Lines that two phones have made for the same work become one.
    isTwice: (own, theirs) =>
      areAlike(own, theirs, 'ddid', 'inid', 'rcdateiso') &&
      !(own.rcunique && theirs.rcunique && isSameWork(own as never, theirs as never)),
    name: 'rcdesc',
    title: 'Booked Twice',
    text: 'The office or a colleague has booked somebody whom you have booked as well:\n\n%1\n\nIf the hours should count once, please delete your line. The other one stays.',
  },
  {
    table: 'Custinvd',
    columns: ['rpdid', 'ciddesc', 'cidvalue'],
    isOne: ({ rpdid }) => !isBlank(rpdid),
    isTwice: (own, theirs) =>
      areAlike(own, theirs, 'rpidnumber', 'rpdid') && Number(own.cidvalue) === Number(theirs.cidvalue),
    name: 'ciddesc',
    title: 'Charged Twice',
    text: 'A colleague has charged the same as you:\n\n%1\n\nIf it should count once, please delete one of the two lines.',
  },
  {
    table: 'Custcon',
    columns: ['cctype', 'cctype1', 'ccadd1', 'ccadd2', 'ccsuburb', 'ccname'],
    isOne: ({ cctype1, cctype }) => cctype1 === 'Addresses' && !['Uplift', 'Delivery', 'Transferee'].includes(cctype!),
    isTwice: (own, theirs) =>
      areAlike(own, theirs, 'rpidnumber', 'cctype') && !areAlike(own, theirs, 'ccadd1', 'ccadd2', 'ccsuburb', 'ccname'),
    name: 'cctype',
    title: 'Address Added Twice',
    text: 'A colleague has added another address under the same name:\n\n%1\n\nThe photos of both are together. Please tell the office which is which.',
  },
];

/** To be asked before the rows are stored: afterwards none of them is new. */
export async function enteredTwice(run: Run, { set }: Incoming): Promise<AppEvents['notice'][]> {
  const notices: AppEvents['notice'][] = [];
  for (const { table, columns, isOne, isTwice, name, title, text } of kinds) {
    const theirs = ((set[table] ?? []) as object[] as Row[]).filter((row) => !row.tableID && isOne(row));
    if (!theirs.length) continue;
    const waiting = (await readWaiting(
      run,
      table,
      ['rpidnumber', ...columns] as never[],
      'isNew',
    )) as object[] as Row[];
    const twice = waiting.filter((own) => isOne(own) && theirs.some((row) => isTwice(own, row)));
    const params = twice.map((own) => `${own.rpidnumber}: ${own[name]}`).join('\n');
    if (params) notices.push({ title, text, params });
  }
  return notices;
}
