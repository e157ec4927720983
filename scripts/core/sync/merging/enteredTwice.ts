import { database } from '#database/database';
import { isUniqueInJob } from '#records/items/adding/itemNumbers';
import { SCANNED_OBJECT, UNKNOWN_ITEM } from '#records/items/standIns';
import { isYes } from '#session/codes';
import { events } from '#session/events';
import type { Run } from '../engine/run';

/*
 * A colleague may have entered what waits here to be sent as well, or have put the same number on another piece. Only
 * people know whether both count: he whose word the office gets later reads of it, or both would put it right.
 */

interface Kind {
  table: string;
  /** Which rows are meant at all, in SQL. */
  only: string;
  /** What is the same in two that are meant by this. */
  about: string;
  /** What else has to be so. */
  unless?: string;
  /** The change that counts besides a new row. */
  column?: string;
  /** What the user reads of both. */
  says: string;
  title: string;
  text: string;
}

const isGiven = (column: string): string => `${column} NOT IN ('', '0')`;

const label = {
  table: 'Remcost',
  title: 'Number Used Twice',
  text: 'A colleague has given the same number to another piece before you:\n\n%1\n\nPlease give your piece, the first of the two, a new label.',
};

const isPiece = `rcinvent = 'Y' AND rcactuals = 'A' AND rcdesc != '${UNKNOWN_ITEM}' AND NOT instr(rcdesc, '${SCANNED_OBJECT}')`;

/**
 * A number counts within a lot, the job, or what goes to the destination. Where pieces go by barcodes of their own, these stick
 * on them, and no number.
 */
const kinds = (): Kind[] => [
  {
    ...label,
    only: `${isPiece} AND CAST(rcno AS INTEGER) > 0${isYes('UseBarcodeField') ? " AND rcbarcode = ''" : ''}`,
    about: `rpidnumber, rcno, iif(rclot != '' AND rctag != '', json_array(rclot, rctag), ${isUniqueInJob() ? "''" : 'rcto'})`,
    column: 'rcno',
    says: "', ' || own.rcno || ': ' || own.rcdesc || ' / ' || other.rcdesc",
  },
  {
    ...label,
    only: `${isPiece} AND rcbarcode != ''`,
    about: 'rpidnumber, rcbarcode',
    unless: isYes('UseBarcodeField') ? 'false' : 'own.rcno = other.rcno',
    column: 'rcbarcode',
    says: "', ' || own.rcbarcode || ': ' || own.rcdesc || ' / ' || other.rcdesc",
  },
  {
    table: 'Remcost',
    only: `rctype = 'Labour' AND ${isGiven('ddid')} AND ${isGiven('inid')}`,
    about: 'ddid, inid, rcdateiso',
    says: "': ' || own.rcdesc",
    title: 'Booked Twice',
    text: 'The office or a colleague has booked somebody whom you have booked as well:\n\n%1\n\nIf the hours should count once, please delete your line. The other one stays.',
  },
  {
    table: 'Custinvd',
    only: isGiven('rpdid'),
    about: 'rpidnumber, rpdid, CAST(cidvalue AS REAL)',
    says: "': ' || own.ciddesc",
    title: 'Charged Twice',
    text: 'A colleague has charged the same as you:\n\n%1\n\nIf it should count once, please delete one of the two lines.',
  },
  {
    table: 'Custcon',
    only: "cctype1 = 'Addresses' AND cctype NOT IN ('Uplift', 'Delivery', 'Transferee')",
    about: 'rpidnumber, cctype',
    unless:
      '(own.ccadd1, own.ccadd2, own.ccsuburb, own.ccname) IS (other.ccadd1, other.ccadd2, other.ccsuburb, other.ccname)',
    says: "': ' || own.cctype",
    title: 'Address Added Twice',
    text: 'A colleague has added another address under the same name:\n\n%1\n\nThe photos of both are together. Please tell the office which is which.',
  },
];

/** What is there twice of these rows of this device, each with what the user reads. */
async function twins({ db }: Run, { table, only, about, unless = 'false', says }: Kind, own: readonly number[]) {
  const query = `WITH own AS MATERIALIZED (SELECT *, json_array(${about}) AS subject FROM ${table}
      WHERE ${only} AND tableID IN (SELECT value FROM json_each(?)))
    SELECT own.tableID || '/' || other.tableID AS pair, own.rpidnumber || ${says} AS text
    FROM (SELECT *, json_array(${about}) AS subject FROM ${table}
      WHERE ${only} AND rpidnumber IN (SELECT rpidnumber FROM own)) AS other
    CROSS JOIN own USING (subject) WHERE own.tableID != other.tableID AND NOT (${unless})`;
  const rows = await database.qp<{ pair: string; text: string }>({ query, values: [JSON.stringify(own)], db });
  return new Map(rows.map(({ pair, text }) => [pair, text]));
}

/** To be asked before a reply is stored, as long as it is known what waits; answers what tells the user afterwards. */
export async function enteredTwice(run: Run): Promise<() => Promise<void>> {
  const before: [Kind, number[], Map<string, string>][] = [];
  for (const kind of kinds()) {
    const query = `SELECT DISTINCT CAST(sid AS INTEGER) AS id FROM Sync
      WHERE stable = ? AND (sstatus = 'A' OR sstatus = 'M' AND instr(',' || sdata || ',', ?))`;
    const values = [kind.table, `,${kind.column ?? '-'},`];
    const own = (await database.qp<{ id: number }>({ query, values, db: run.db })).map(({ id }) => id);
    if (own.length) before.push([kind, own, await twins(run, kind, own)]);
  }
  return async () => {
    for (const [kind, own, known] of before) {
      const news = [...(await twins(run, kind, own))].flatMap(([pair, text]) => (known.has(pair) ? [] : text));
      const { title, text } = kind;
      if (news.length) events.emit('notice', { title, text, params: news.join('\n'), isNews: true });
    }
  };
}
