import { database } from '#database/database';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { removal } from '#records/jobs/removal';
import { event } from '#records/messages/event';
import { current } from '#session/current';
import { type DeletableRecord, type RecordType, tableByRecordType } from './deletable';

/** Deletes either all records or none. The deletion isn't added to the change log, so the server keeps the records. */
export async function deleteRecords(type: RecordType, rows: readonly DeletableRecord[]): Promise<void> {
  const createDeletion = ({ tableID, rnumber: jobNumber }: DeletableRecord) =>
    jobNumber
      ? removal.deleteJobs({ Removal: [{ rnumber: jobNumber }] }).statements // also deletes what belongs to the job
      : (database.delq(tableByRecordType[type], tableID) ?? []);
  await database.delm({ statements: rows.flatMap(createDeletion) });
  for (const { tableID } of rows) {
    const eventText = `${type} deleted by User: ${tableID}`;
    // `_bypass`: the event is only logged on the device, not sent.
    void event.audit('Deletion', { number: String(tableID), brief: eventText, details: '', _bypass: true });
  }
  if (type !== 'Jobs') return;
  const isCurrentJobDeleted = rows.some(({ rnumber: jobNumber }) => jobNumber === current.removal.rnumber);
  if (isCurrentJobDeleted) await setCurrentRemoval();
  current.jobCount = await database.recordCount('Removal');
}
