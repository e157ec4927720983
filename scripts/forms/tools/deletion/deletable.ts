import { readUnsentAttachmentIds, readUnsentMessages } from '#core/mail/outbox';
import { readUnsentSignatures } from '#core/media/stored/fileSaver';
import { database } from '#database/database';
import { file } from '#records/files/file';
import { remcost } from '#records/items/remcost';
import { personName } from '#records/jobs/jobValues';
import { removal } from '#records/jobs/removal';
import { chat } from '#records/messages/chat';
import { event } from '#records/messages/event';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

/** A record as the list shows it, whatever its type. */
export interface DeletableRecord {
  tableID: number;
  /** Of a job only. */
  rnumber?: string;
  /** What the search finds it by; jobs only. */
  words?: string;
  title: string;
  lines: string[];
  /** How many of its changes the office has not got. */
  unsent: number;
}

/** ISO dates; without them, every record. */
export interface DateRange {
  start?: string;
  end?: string;
}

export const tables = {
  Jobs: 'Removal',
  Events: 'Event',
  Messages: 'Chat',
  'Daily Tasks': 'Remcost',
  Files: 'File',
} as const;

export type RecordType = keyof typeof tables;

const readers: Record<RecordType, (range: DateRange) => Promise<Omit<DeletableRecord, 'unsent'>[]>> = {
  async Jobs(range) {
    const names = ['rname', 'rtitle', 'rfirst', 'rlast'] as const;
    const fields = ['tableID', 'rnumber', ...names, 'rfsub', 'rtsub', 'rsminspectioniso'] as const;
    const jobs = await removal.get({ ...range, dateField: 'rsminspectioniso' }, { fields });
    return jobs.map(({ tableID, rnumber, rfsub, rtsub, rsminspectioniso, ...job }) => ({
      tableID,
      rnumber,
      title: joinWithDashes(rnumber, personName(job)),
      words: [rnumber, personName(job), rfsub, rtsub].join(' '),
      lines: [
        joinWithDashes(rfsub, rtsub),
        rsminspectioniso && `${translate('Survey')}: ${dates.display(rsminspectioniso)}`,
      ],
    }));
  },
  Events: async (range) =>
    (await event.get({ ...event.wrapper(), ...range })).map(({ tableID, ebrief, edateiso, etime, elevel }) => ({
      tableID,
      title: ebrief,
      lines: [joinWithDashes(dates.display(edateiso), measures.displayTime(etime), `${translate('Level')} ${elevel}`)],
    })),
  Messages: async (range) =>
    (await chat.get({ ...range, user: current.user.ccode })).map((row) => ({
      tableID: row.tableID,
      title: row.chsubject,
      lines: [row.chtype, joinWithDashes(dates.display(row.chdateiso), measures.displayTime(row.chtime)), row.chnumber],
    })),
  async 'Daily Tasks'(range) {
    const fields = ['tableID', 'rcdesc', 'rcdateiso'] as const;
    const tasks = await remcost.get({ ...range, table: 'Daily Task', dateField: 'rcdateiso' }, { fields });
    return tasks.map(({ tableID, rcdesc, rcdateiso }) => ({
      tableID,
      title: rcdesc,
      lines: [dates.display(rcdateiso)],
    }));
  },
  async Files({ start = '', end }) {
    const files = (await file.readSummaries()).filter(({ fidateiso: day }) => !end || (day >= start && day <= end));
    return files.map(({ tableID, fifilename, fitype, rpidnumber, firef, fidateiso }) => ({
      tableID,
      title: fifilename,
      lines: [`${fitype}: ${joinWithDashes(rpidnumber, firef, dates.display(fidateiso))}`],
    }));
  },
};

/** The same rows, with their unsent changes as of now. */
export async function countUnsentChanges<R extends Omit<DeletableRecord, 'unsent'>>(
  type: RecordType,
  rows: readonly R[],
) {
  const query =
    type === 'Jobs'
      ? "SELECT sfk AS id, count(*) AS count FROM Sync WHERE stable != 'Event' GROUP BY sfk"
      : `SELECT sid AS id, count(*) AS count FROM Sync WHERE stable = '${tables[type]}' GROUP BY sid`;
  const counts = new Map(
    (await database.qp<{ id: string; count: number }>({ query })).map(({ id, count }) => [id, count]),
  );
  // What the office is never to get would be lost too.
  for (const { tableID, rpidnumber } of await readUnsentSignatures()) {
    const id = type === 'Jobs' ? rpidnumber : type === 'Files' ? String(tableID) : '';
    if (id) counts.set(id, (counts.get(id) ?? 0) + 1);
  }
  // A message that waits in the outbox has no entry in the change log, nor have the files that it takes along.
  if (type === 'Messages') for (const { tableID } of await readUnsentMessages()) counts.set(String(tableID), 1);
  if (type === 'Files')
    for (const tableID of await readUnsentAttachmentIds())
      counts.set(String(tableID), (counts.get(String(tableID)) ?? 0) + 1);
  return rows.map((row) => ({ ...row, unsent: counts.get(row.rnumber || String(row.tableID)) ?? 0 }));
}

export const readDeletableRecords = async (type: RecordType, range: DateRange): Promise<DeletableRecord[]> =>
  countUnsentChanges(type, await readers[type](range));
