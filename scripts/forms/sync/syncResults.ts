import type { Change } from '#core/sync/sync';
import { translate } from '#session/language/translation';
import { isDayKey } from '#values/time/dayKey';

/** The summary is for the user, the details are for the support. */
export interface LogLines {
  summary: string[];
  details: string[];
}

export const formatSendingCount = (count: number): string =>
  translate(count === 1 ? 'Sending %1 record.' : 'Sending %1 records.', count);

export const formatSyncedCount = (count: number): string =>
  translate(count === 1 ? 'Synced %1 record successfully.' : 'Synced %1 records successfully.', count);

function countByJob(changes: readonly Change[]): Map<string, Map<string, number>> {
  const countsByJob = new Map<string, Map<string, number>>();
  for (const { job: jobOrDay, table } of changes) {
    const countsByTable = countsByJob.get(jobOrDay) ?? new Map<string, number>();
    const count = countsByTable.get(table) ?? 0;
    countsByTable.set(table, count + 1);
    countsByJob.set(jobOrDay, countsByTable);
  }
  return countsByJob;
}

/** The summary gets each line only once, although the changes of a job may be sent in several requests. */
export function describeSentChanges(
  changes: readonly Change[],
  kind: string,
  existingLines: readonly string[],
): LogLines {
  const lines: LogLines = { summary: [], details: [] };
  const hasEvent = changes.some(({ table }) => table === 'Event');
  const countsByJob = countByJob(changes);
  let recordName = kind.slice(0, -4) || 'items'; // "Job" for "JobSync"
  for (const [jobOrDay, countsByTable] of countsByJob) {
    // Changes of a working day have the day as their key, instead of a job number.
    const textsOfJob = isDayKey(jobOrDay)
      ? ['Syncing Employee Record.', 'Employee Record']
      : [jobOrDay ? 'Syncing Job %1.' : 'Syncing other record(s).', 'Job Detail'];
    const [text = '', name = ''] = hasEvent ? ['Syncing Event record(s).', 'Event Detail'] : textsOfJob;
    const line = translate(text, jobOrDay);
    if (![...existingLines, ...lines.summary].includes(line)) {
      lines.summary.push(line);
      recordName = name;
    }
    lines.details.push(line, ...[...countsByTable].map(([table, count]) => `${count} ${table} records sent.`));
  }
  lines.details.push(`${countsByJob.size} ${recordName} sent.`);
  return lines;
}

export function describeReceivedRows(countsByJob: Record<string, Record<string, number>>, hasSent: boolean): LogLines {
  const jobs = Object.entries(countsByJob);
  if (!jobs.length) {
    return { summary: [], details: [hasSent ? 'All records sent.' : 'No updates downloaded. Jobs remain unchanged.'] };
  }
  const describeJob = (jobNumber: string, countsByTable: Record<string, number>) => {
    const total = Object.values(countsByTable).reduce((sum, count) => sum + count, 0);
    return [
      ...Object.entries(countsByTable).map(([table, count]) => `${count} ${table} records Updated.`),
      `${jobNumber} updated (${total} records downloaded).`,
    ];
  };
  return {
    summary: [
      ...jobs.flatMap(([jobNumber]) => [translate('Updating Job %1.', jobNumber), translate('%1 updated.', jobNumber)]),
      translate('%1 items downloaded.', jobs.length),
    ],
    details: jobs.flatMap(([jobNumber, countsByTable]) => describeJob(jobNumber, countsByTable)),
  };
}
