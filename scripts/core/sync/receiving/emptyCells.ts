/*
 * Offices keep their rows in tables that may know no empty cell, and write "00:00" or "  /  /  " for what nobody has entered.
 * Here it becomes the empty text that it means, once for all that compares, joins, shows and sends.
 */

type Cells = Record<string, string>;

const isZero = (cell = ''): boolean => !Number(cell);
const isMidnight = (time = ''): boolean => /^0?0:00(:00)?$/.test(time);

/** Start, finish and worked hours. */
const times: Readonly<Record<string, readonly [string, string, string]>> = {
  Remcost: ['rcstart', 'rcfinish', 'rcact'],
  Diary: ['ddtime', 'ddfinish', 'ddhoursact'],
};

/** Only who has begun at another time, and worked since, can have finished at midnight. */
function emptyTimes(row: Cells, [start, finish, hours]: readonly [string, string, string]): void {
  if (!isMidnight(row[finish]) || row[hours] === undefined) return;
  const hasBegun = row[start] !== '' && !isMidnight(row[start]);
  if (hasBegun && !isZero(row[hours])) return;
  for (const column of [start, finish]) if (isMidnight(row[column])) row[column] = '';
}

/** The rate of the tax; the taxes and the prices beside it. */
const taxes: Readonly<Record<string, readonly [string, string[], string[]]>> = {
  Custinvd: ['cidtaxrate', ['cidratetax', 'cidtax'], ['cidrate', 'cidvalue']],
  Costs: ['costspricetaxrate', ['costspriceratetax', 'costspricetax'], ['costspricerate', 'costspriceest']],
};

/** A line may tell its tax by the code alone. Only a price without tax says that there is none. */
function emptyTaxRate(row: Cells, [rate, tax, price]: readonly [string, string[], string[]]): void {
  const isNone = (columns: string[]) => columns.every((column) => isZero(row[column]));
  if (row[rate] && isZero(row[rate]) && (!isNone(tax) || isNone(price))) row[rate] = '';
}

/** The first day that a table knows; no removal is as old. */
const NO_DAY = /^[\s0/.:T-]+$|\b(1899|1900)\b/;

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
export function emptying(table: string, columns: Cells = {}): (row: Cells) => void {
  const days = dayColumns(columns);
  return (row) => {
    if (row.lastupdated) row.lastupdated = inUtc(row.lastupdated);
    for (const day of days) if (row[day] && NO_DAY.test(row[day])) row[day] = '';
    if (times[table]) emptyTimes(row, times[table]);
    if (taxes[table]) emptyTaxRate(row, taxes[table]);
  };
}
