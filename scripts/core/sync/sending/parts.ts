import { type Change, changedRowOf, isNewJob } from '#database/writing/loggedChange';
import { translate } from '#session/language/translation';
import { groupBy } from '#values/lists';

/** What hangs together is taken or refused together, and named so. */
const areas: Readonly<Record<string, string>> = {
  Costs: 'Account',
  Costsh: 'Account',
  Custinvd: 'Account',
  Custinvh: 'Account',
  Remcost: 'Inventory',
  Waybill: 'Inventory',
  Claimentity: 'Inventory',
  Chat: 'Messages',
  Removal: 'Job',
  Custcon: 'Contacts',
  Rating: 'Reviews',
  Event: 'Events',
  Code: 'Settings and codes',
};

export const areaOf = (table: string): string => areas[table] ?? table;

/** The changes by what they are about. A new job stays whole: without it, nothing of it means anything to the office. */
export function groupByArea(rows: readonly Change[]): Map<string, Change[]> {
  const newJobs = new Set(rows.filter(isNewJob).map(({ job }) => job));
  return groupBy(rows, ({ job, table }) => {
    const area = newJobs.has(job) ? 'Job' : areaOf(table);
    return [job, translate(area)].filter(Boolean).join(', ');
  });
}

/** Tables whose records mean something without each other; an invoice is nothing without its lines. */
const independent: ReadonlySet<string> = new Set(['Remcost', 'Custcon', 'Diary', 'Rating', 'Chat', 'Code']);

/** A part in the smallest groups that can go by themselves: mostly all that was done to one record. */
export function splitIntoRecords(part: readonly Change[]): Change[][] {
  if (part.some(isNewJob)) return [[...part]];
  return [...groupBy(part, (row) => (independent.has(row.table) ? changedRowOf(row) : '')).values()];
}

/** None for what must stay together. */
export function splitInHalf(part: readonly Change[]): Change[][] {
  const records = splitIntoRecords(part);
  const middle = records.length >> 1;
  return middle ? [records.slice(0, middle).flat(), records.slice(middle).flat()] : [];
}
