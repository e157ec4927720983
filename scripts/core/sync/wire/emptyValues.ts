import { workedHours } from '#values/time/hours';

/*
 * Offices keep their rows in tables that may know no empty cell, and write "00:00" or "  /  /  " for what nobody has entered.
 * Here it becomes the empty text that it means, once for all that compares, joins, shows and sends.
 */

type Cells = Record<string, string>;

const isZero = (cell = ''): boolean => !Number(cell);
const isMidnight = (time = ''): boolean => /^0?0:00(:00)?$/.test(time);

function emptyMidnights(row: Cells, columns: readonly string[]): void {
  for (const column of columns) if (isMidnight(row[column])) row[column] = '';
}

/** Only who has begun at another time, and worked since, can have finished at midnight. */
function emptyCrewTimes(row: Cells): void {
  const { rcstart, rcfinish, rcact } = row;
  if (!isMidnight(rcfinish) || rcact === undefined) return;
  if (rcstart === '' || isMidnight(rcstart) || isZero(rcact)) emptyMidnights(row, ['rcstart', 'rcfinish']);
}

/** The hours of an entry may be noted without a finish: then they don't reach midnight. */
function emptyEntryTimes(row: Cells): void {
  emptyMidnights(row, ['ddonsite']);
  const { ddtime = '', ddfinish = '', ddbreak = '', ddhoursact } = row;
  if (!isMidnight(ddfinish) || ddhoursact === undefined) return;
  const worked = isMidnight(ddtime) ? 0 : (workedHours(ddtime, ddfinish, ddbreak) ?? 0);
  if (!worked || Math.abs(worked - Number(ddhoursact)) > 0.02) emptyMidnights(row, ['ddtime', 'ddfinish']);
}

/** A line may tell its tax by the code alone. Only a price without tax says that there is none. */
const emptyTaxRate = (rate: string, taxes: readonly string[], prices: readonly string[]) => (row: Cells) => {
  const isNone = (columns: readonly string[]) => columns.every((column) => isZero(row[column]));
  if (row[rate] && isZero(row[rate]) && (!isNone(taxes) || isNone(prices))) row[rate] = '';
};

const ofTables: Readonly<Record<string, ((row: Cells) => void) | undefined>> = {
  Remcost: emptyCrewTimes,
  Diary: emptyEntryTimes,
  Removal: (row) => emptyMidnights(row, ['rsmtime']),
  Custinvd: emptyTaxRate('cidtaxrate', ['cidratetax', 'cidtax'], ['cidrate', 'cidvalue']),
  Costs: emptyTaxRate('costspricetaxrate', ['costspriceratetax', 'costspricetax'], ['costspricerate', 'costspriceest']),
};

/** The first days that tables know; no removal is as old. */
const NO_DAY = /^[\s0/.:T-]+$|\b(1899|1900)\b|^(30\/12|12\/30)\/99$|^01\/01\/00$/;

/** JSON knows no days, so many an office tells the moment at which they begin. */
const asDay = (day: string): string => day.replace(/^(\d{4}-\d\d-\d\d)[ T]00:00\b.*$/, '$1');

/** Those that stand there as an ISO date, too, and two that don't. */
function dayColumns(columns: Cells): string[] {
  const names = new Map(Object.keys(columns).map((name) => [name.toLowerCase(), name]));
  const twins = [...names.keys()].filter((name) => name.endsWith('iso'));
  const days = [...twins, ...twins.map((name) => name.slice(0, -3)), 'rdtpacking', 'rdtdelivery'];
  return days.flatMap((name) => names.get(name) ?? []);
}

/** A time that names no zone is in UTC. It is compared as a text with what this phone has written. */
const inUtc = (time: string): string => time.replace(/^(\d{4}-\d\d-\d\d)[ T](\d\d:\d\d:\d\d)(\.\d+)?$/, '$1T$2Z');

/** What is to be done to each row of a table. Codes, whose cells mean many things, have no columns. */
export function createRowCleaner(table: string, columns: Cells = {}): (row: Cells) => void {
  const days = dayColumns(columns);
  const timed = days.filter((day) => day.includes('date') && day.replace('date', 'time') in columns);
  return (row) => {
    if (row.lastupdated) row.lastupdated = inUtc(row.lastupdated);
    for (const day of days) if (row[day]) row[day] = NO_DAY.test(row[day]) ? '' : asDay(row[day]);
    // A tick, say, that nobody has given.
    for (const day of timed) if (row[day] === '') emptyMidnights(row, [day.replace('date', 'time')]);
    ofTables[table]?.(row);
  };
}
