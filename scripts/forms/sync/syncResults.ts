import type { Change } from '#core/sync/sync';
import { translate } from '#session/language/translation';
import { isDayKey } from '#values/time/dayKey';

/** What a step of a run adds to the two panes of the progress window. The details are for support, and stay in English. */
export interface LogLines {
  summary: string[];
  details: string[];
}

export const sendingLine = (count: number): string =>
  translate(count === 1 ? 'Sending %1 record.' : 'Sending %1 records.', count);

export const syncedLine = (count: number): string =>
  translate(count === 1 ? 'Synced %1 record successfully.' : 'Synced %1 records successfully.', count);

function countByKey(rows: readonly Change[]): Map<string, Map<string, number>> {
  const keys = new Map<string, Map<string, number>>();
  for (const { job, table } of rows) {
    const tables = keys.get(job) ?? new Map<string, number>();
    keys.set(job, tables.set(table, (tables.get(table) ?? 0) + 1));
  }
  return keys;
}

/** `said` is what the summary holds already: a job that goes in several bursts is named there once. */
export function sentLines(rows: readonly Change[], kind: string, said: readonly string[]): LogLines {
  const lines: LogLines = { summary: [], details: [] };
  const hasEvent = rows.some(({ table }) => table === 'Event');
  const keys = countByKey(rows);
  let label = kind.slice(0, -4) || 'items';
  for (const [key, tables] of keys) {
    const ofKey = isDayKey(key)
      ? ['Syncing Employee Record.', 'Employee Record']
      : [key ? 'Syncing Job %1.' : 'Syncing other record(s).', 'Job Detail'];
    const [text = '', name = ''] = hasEvent ? ['Syncing Event record(s).', 'Event Detail'] : ofKey;
    const line = translate(text, key);
    if (![...said, ...lines.summary].includes(line)) {
      lines.summary.push(line);
      label = name;
    }
    lines.details.push(line, ...[...tables].map(([table, count]) => `${count} ${table} records sent.`));
  }
  lines.details.push(`${keys.size} ${label} sent.`);
  return lines;
}

export function receivedLines(counts: Record<string, Record<string, number>>, hasSent: boolean): LogLines {
  const jobs = Object.entries(counts);
  if (!jobs.length) {
    return { summary: [], details: [hasSent ? 'All records sent.' : 'No updates downloaded. Jobs remain unchanged.'] };
  }
  return {
    summary: [
      ...jobs.flatMap(([job]) => [translate('Updating Job %1.', job), translate('%1 updated.', job)]),
      translate('%1 items downloaded.', jobs.length),
    ],
    details: jobs.flatMap(([job, tables]) => [
      ...Object.entries(tables).map(([table, count]) => `${count} ${table} records Updated.`),
      `${job} updated (${Object.values(tables).reduce((sum, count) => sum + count, 0)} records downloaded).`,
    ]),
  };
}
