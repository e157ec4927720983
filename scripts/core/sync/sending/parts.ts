import { translate } from '#session/language/translation';
import { groupBy } from '#values/lists';
import { type ChangeRow, isNewJob } from './changeRow';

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
export function groupByArea(rows: readonly ChangeRow[]): Map<string, ChangeRow[]> {
  const newJobs = new Set(rows.filter(isNewJob).map(({ sfk }) => sfk));
  return groupBy(rows, ({ sfk, stable }) => {
    const area = newJobs.has(sfk) ? 'Job' : areaOf(stable);
    return [sfk, translate(area)].filter(Boolean).join(', ');
  });
}

/** Tables whose records mean something without each other; an invoice is nothing without its lines. */
const independent: ReadonlySet<string> = new Set(['Remcost', 'Custcon', 'Diary', 'Rating', 'Chat', 'Code']);

/** A part in the smallest groups that can go by themselves: mostly all that was done to one record. */
export function splitIntoRecords(part: readonly ChangeRow[]): ChangeRow[][] {
  if (part.some(isNewJob)) return [[...part]];
  return [...groupBy(part, ({ stable, sid }) => (independent.has(stable) ? `${stable}/${sid}` : '')).values()];
}

/** None for what must stay together. */
export function splitInHalf(part: readonly ChangeRow[]): ChangeRow[][] {
  const records = splitIntoRecords(part);
  const middle = records.length >> 1;
  return middle ? [records.slice(0, middle).flat(), records.slice(middle).flat()] : [];
}
