import { type Change, changedRowKeyOf, isNewJob } from '#database/writing/loggedChange';
import { translate } from '#session/language/translation';
import { groupBy } from '#values/lists';

/*
 * The server stores a request completely or not at all. If it refuses one, the changes are divided into parts, which
 * are sent one by one to find the change that was the reason.
 */

/** The user reads these names. Changes of the same area belong together, such as those of invoices and charges. */
const areaByTable: Readonly<Record<string, string>> = {
  Costs: 'Account', // lines of an offer to a customer
  Costsh: 'Account', // offers to customers
  Custinvd: 'Account', // lines of an invoice
  Custinvh: 'Account', // invoices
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
 * A key is, for example, "R10234, Inventory". All changes of a new job are in one group, because the server can't store
 * anything else before the job.
 */
export function groupChangesByArea(changes: readonly Change[]): Map<string, Change[]> {
  const newJobs = new Set(changes.filter(isNewJob).map(({ job }) => job));
  return groupBy(changes, ({ job, table }) => {
    const area = newJobs.has(job) ? 'Job' : areaNameOf(table);
    return [job, translate(area)].filter(Boolean).join(', ');
  });
}

/** Each row of these tables can be sent alone. An invoice, for example, can't be sent without its charges. */
const tablesWithSeparateRows: ReadonlySet<string> = new Set(['Remcost', 'Custcon', 'Diary', 'Rating', 'Chat', 'Code']);

/** Usually, each group has the changes of one row. */
export function splitIntoSmallestGroups(part: readonly Change[]): Change[][] {
  if (part.some(isNewJob)) return [[...part]];
  const groups = groupBy(part, (change) => (tablesWithSeparateRows.has(change.table) ? changedRowKeyOf(change) : ''));
  return [...groups.values()];
}

/** Returns an empty list if all changes have to be sent together. */
export function splitInHalf(part: readonly Change[]): Change[][] {
  const groups = splitIntoSmallestGroups(part);
  const middle = Math.floor(groups.length / 2);
  return middle ? [groups.slice(0, middle).flat(), groups.slice(middle).flat()] : [];
}
