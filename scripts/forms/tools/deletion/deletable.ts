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

export interface DeletableRecord {
  tableID: number;
  /** Only jobs have a number and a search text. */
  rnumber?: string;
  searchText?: string;
  title: string;
  lines: string[];
  unsentCount: number;
}

/** ISO dates. Without them, all records are listed. */
export interface DateRange {
  start?: string;
  end?: string;
}

export const tableByRecordType = {
  Jobs: 'Removal',
  Events: 'Event',
  Messages: 'Chat',
  'Daily Tasks': 'Remcost',
  Files: 'File',
} as const;

export type RecordType = keyof typeof tableByRecordType;

const readers: Record<RecordType, (range: DateRange) => Promise<Omit<DeletableRecord, 'unsentCount'>[]>> = {
  async Jobs(range) {
    const nameColumns = ['rname', 'rtitle', 'rfirst', 'rlast'] as const;
    const fields = ['tableID', 'rnumber', ...nameColumns, 'rfsub', 'rtsub', 'rsminspectioniso'] as const;
    const jobs = await removal.get({ ...range, dateField: 'rsminspectioniso' }, { fields });
    return jobs.map(
      ({ tableID, rnumber: jobNumber, rfsub: fromTown, rtsub: toTown, rsminspectioniso: surveyDate, ...job }) => ({
        tableID,
        rnumber: jobNumber,
        title: joinWithDashes(jobNumber, personName(job)),
        searchText: [jobNumber, personName(job), fromTown, toTown].join(' '),
        lines: [joinWithDashes(fromTown, toTown), surveyDate && `${translate('Survey')}: ${dates.display(surveyDate)}`],
      }),
    );
  },
  async Events(range) {
    const events = await event.get({ ...event.wrapper(), ...range });
    return events.map(({ tableID, ebrief: title, edateiso: day, etime: time, elevel: level }) => ({
      tableID,
      title,
      lines: [joinWithDashes(dates.display(day), measures.displayTime(time), `${translate('Level')} ${level}`)],
    }));
  },
  async Messages(range) {
    const messages = await chat.get({ ...range, user: current.user.ccode });
    return messages.map(
      ({ tableID, chsubject: subject, chtype: type, chdateiso: day, chtime: time, chnumber: number }) => ({
        tableID,
        title: subject,
        lines: [type, joinWithDashes(dates.display(day), measures.displayTime(time)), number],
      }),
    );
  },
  async 'Daily Tasks'(range) {
    const fields = ['tableID', 'rcdesc', 'rcdateiso'] as const;
    const tasks = await remcost.get({ ...range, table: 'Daily Task', dateField: 'rcdateiso' }, { fields });
    return tasks.map(({ tableID, rcdesc: title, rcdateiso: day }) => ({ tableID, title, lines: [dates.display(day)] }));
  },
  async Files({ start = '', end }) {
    const files = (await file.readSummaries()).filter(({ fidateiso: day }) => !end || (day >= start && day <= end));
    return files.map(
      ({ tableID, fifilename: name, fitype: type, rpidnumber: jobNumber, firef: reference, fidateiso: day }) => ({
        tableID,
        title: name,
        lines: [`${type}: ${joinWithDashes(jobNumber, reference, dates.display(day))}`],
      }),
    );
  },
};

/**
 * Counts the changes that would be lost if the user deleted these records. For a job, these are the changes of all rows
 * that belong to it.
 */
export async function countUnsentChanges<R extends Omit<DeletableRecord, 'unsentCount'>>(
  type: RecordType,
  rows: readonly R[],
) {
  // In the change log, `sfk` is the number of the job, and `sid` the row ID of the changed record.
  const query =
    type === 'Jobs'
      ? "SELECT sfk AS id, count(*) AS count FROM Sync WHERE stable != 'Event' GROUP BY sfk"
      : `SELECT sid AS id, count(*) AS count FROM Sync WHERE stable = '${tableByRecordType[type]}' GROUP BY sid`;
  const changeCounts = await database.qp<{ id: string; count: number }>({ query });
  const counts = new Map(changeCounts.map(({ id, count }) => [id, count]));
  const addOne = (id: string) => counts.set(id, (counts.get(id) ?? 0) + 1);
  // Some companies don't upload signatures. These exist only on the device, so they would be lost too.
  for (const { tableID, rpidnumber: jobNumber } of await readUnsentSignatures()) {
    if (type === 'Jobs' && jobNumber) addOne(jobNumber);
    if (type === 'Files') addOne(String(tableID));
  }
  // Messages in the outbox, and the files that are attached to them, are not in the change log.
  if (type === 'Messages') for (const { tableID } of await readUnsentMessages()) counts.set(String(tableID), 1);
  if (type === 'Files') for (const tableID of await readUnsentAttachmentIds()) addOne(String(tableID));
  return rows.map((row) => ({ ...row, unsentCount: counts.get(row.rnumber || String(row.tableID)) ?? 0 }));
}

export const readDeletableRecords = async (type: RecordType, range: DateRange): Promise<DeletableRecord[]> =>
  countUnsentChanges(type, await readers[type](range));
