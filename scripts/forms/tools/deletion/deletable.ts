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

/** A record that the user can delete from the device, in the form in which the list shows it. */
export interface DeletableRecord {
  tableID: number;
  /** The number of a job. Other records have none. */
  rnumber?: string;
  /** The text in which the search box searches. Only jobs have one. */
  searchText?: string;
  title: string;
  lines: string[];
  /** The number of changes that were not sent to the office. */
  unsentCount: number;
}

/** The days whose records are listed, as ISO dates. Without them, all records are. */
export interface DateRange {
  start?: string;
  end?: string;
}

/** The tables of the types that the user can choose. */
export const tableByRecordType = {
  Jobs: 'Removal',
  Events: 'Event',
  Messages: 'Chat',
  'Daily Tasks': 'Remcost',
  Files: 'File',
} as const;

export type RecordType = keyof typeof tableByRecordType;

/** The functions that read the records of each type and format them for the list. */
const readers: Record<RecordType, (range: DateRange) => Promise<Omit<DeletableRecord, 'unsentCount'>[]>> = {
  async Jobs(range) {
    const nameColumns = ['rname', 'rtitle', 'rfirst', 'rlast'] as const;
    const fields = ['tableID', 'rnumber', ...nameColumns, 'rfsub', 'rtsub', 'rsminspectioniso'] as const;
    const jobs = await removal.get({ ...range, dateField: 'rsminspectioniso' }, { fields });
    return jobs.map(
      ({ tableID, rnumber, rfsub: fromSuburb, rtsub: toSuburb, rsminspectioniso: surveyDate, ...job }) => ({
        tableID,
        rnumber,
        title: joinWithDashes(rnumber, personName(job)),
        searchText: [rnumber, personName(job), fromSuburb, toSuburb].join(' '),
        lines: [
          joinWithDashes(fromSuburb, toSuburb),
          surveyDate && `${translate('Survey')}: ${dates.display(surveyDate)}`,
        ],
      }),
    );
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

/**
 * Counts for each record how many of its changes would be lost if it were deleted, because they were not sent to the
 * office. For a job, these are all changes in the job.
 */
export async function countUnsentChanges<R extends Omit<DeletableRecord, 'unsentCount'>>(
  type: RecordType,
  rows: readonly R[],
) {
  const query =
    type === 'Jobs'
      ? "SELECT sfk AS id, count(*) AS count FROM Sync WHERE stable != 'Event' GROUP BY sfk"
      : `SELECT sid AS id, count(*) AS count FROM Sync WHERE stable = '${tableByRecordType[type]}' GROUP BY sid`;
  const counts = new Map(
    (await database.qp<{ id: string; count: number }>({ query })).map(({ id, count }) => [id, count]),
  );
  const addOne = (id: string) => counts.set(id, (counts.get(id) ?? 0) + 1);
  // Some offices get no signatures. These exist only on the device, so they would be lost too.
  for (const { tableID, rpidnumber } of await readUnsentSignatures()) {
    const id = type === 'Jobs' ? rpidnumber : type === 'Files' ? String(tableID) : '';
    if (id) addOne(id);
  }
  // Messages in the outbox, and the files that are attached to them, are not in the change log.
  if (type === 'Messages') for (const { tableID } of await readUnsentMessages()) counts.set(String(tableID), 1);
  if (type === 'Files') for (const tableID of await readUnsentAttachmentIds()) addOne(String(tableID));
  return rows.map((row) => ({ ...row, unsentCount: counts.get(row.rnumber || String(row.tableID)) ?? 0 }));
}

export const readDeletableRecords = async (type: RecordType, range: DateRange): Promise<DeletableRecord[]> =>
  countUnsentChanges(type, await readers[type](range));
