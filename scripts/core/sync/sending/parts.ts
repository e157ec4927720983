import { type Change, changedRowKeyOf, isNewJob } from '#database/writing/loggedChange';
import { translate } from '#session/language/translation';
import { groupBy } from '#values/lists';

/*
 * Divides changes into parts that can be sent separately. The office stores a request completely or not at all. So if
 * it has refused one, the parts show which change was the reason.
 */

/**
 * The names of the parts for the user, by table. Changes of the same part belong together, such as invoices and
 * charges.
 */
const areaByTable: Readonly<Record<string, string>> = {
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

export const areaNameOf = (table: string): string => areaByTable[table] ?? table;

/**
 * Groups changes by job and area, such as "R10234, Inventory". All changes of a new job are in one group, because the
 * office needs the job for everything else.
 */
export function groupChangesByArea(changes: readonly Change[]): Map<string, Change[]> {
  const newJobs = new Set(changes.filter(isNewJob).map(({ job }) => job));
  return groupBy(changes, ({ job, table }) => {
    const area = newJobs.has(job) ? 'Job' : areaNameOf(table);
    return [job, translate(area)].filter(Boolean).join(', ');
  });
}

/**
 * The tables whose records can be sent without each other. An invoice, for example, can't be sent without its charges.
 */
const tablesWithSeparateRecords: ReadonlySet<string> = new Set([
  'Remcost',
  'Custcon',
  'Diary',
  'Rating',
  'Chat',
  'Code',
]);

/** Splits a part into the smallest groups that can be sent separately. Usually, each has the changes of one record. */
export function splitIntoRecords(part: readonly Change[]): Change[][] {
  if (part.some(isNewJob)) return [[...part]];
  const groups = groupBy(part, (change) =>
    tablesWithSeparateRecords.has(change.table) ? changedRowKeyOf(change) : '',
  );
  return [...groups.values()];
}

/** Splits a part into two halves. Returns nothing if all of its changes have to stay together. */
export function splitInHalf(part: readonly Change[]): Change[][] {
  const records = splitIntoRecords(part);
  const middle = records.length >> 1;
  return middle ? [records.slice(0, middle).flat(), records.slice(middle).flat()] : [];
}
