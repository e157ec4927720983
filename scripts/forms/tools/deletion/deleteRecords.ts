import { database } from '#database/database';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { removal } from '#records/jobs/removal';
import { event } from '#records/messages/event';
import { current } from '#session/current';
import { type DeletableRecord, type RecordType, tableByRecordType } from './deletable';

/** Deletes records from the device, either all or none. The office keeps them, because the deletion isn't sent. */
export async function deleteRecords(type: RecordType, rows: readonly DeletableRecord[]): Promise<void> {
  const statements = rows.flatMap(({ tableID, rnumber }) =>
    rnumber
      ? removal.deleteJobs({ Removal: [{ rnumber }] }).statements
      : (database.delq(tableByRecordType[type], tableID) ?? []),
  );
  await database.delm({ statements });
  for (const { tableID } of rows) {
    const brief = `${type} deleted by User: ${tableID}`;
    void event.audit('Deletion', { number: String(tableID), brief, details: '', _bypass: true });
  }
  if (type !== 'Jobs') return;
  if (rows.some(({ rnumber }) => rnumber === current.removal.rnumber)) await setCurrentRemoval();
  current.jobCount = await database.recordCount('Removal');
}
