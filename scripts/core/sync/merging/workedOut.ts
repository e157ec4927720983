import { workedHours } from '#values/time/hours';
import { product } from '#values/units';
import type { Versions } from './itemQuantities';

/*
 * Hours, totals and amounts follow from other cells of their row. When a colleague has changed one of these and the
 * user another, neither phone has worked out the result for both.
 */

type Row = Readonly<Record<string, string>>;

interface Rule {
  result: string;
  from: readonly string[];
  /** Nothing when one of the cells says nothing. */
  work(...cells: string[]): string | undefined;
}

const hours = (result: string, ...from: string[]): Rule => ({
  result,
  from,
  work: (start = '', finish = '', breaks = '') => workedHours(start, finish, breaks)?.toString(),
});

const times = (result: string, ...from: string[]): Rule => ({
  result,
  from,
  work: (each, quantity) => product(each, quantity, 2),
});

const rules: Readonly<Record<string, readonly Rule[]>> = {
  Remcost: [
    hours('rcact', 'rcstart', 'rcfinish', 'rcbreaks'),
    times('rccubetot', 'rccube', 'rcest'),
    times('rckgstotal', 'rckgs', 'rcest'),
    times('rclbstotal', 'rclbs', 'rcest'),
  ],
  Diary: [hours('ddhoursact', 'ddtime', 'ddfinish', 'ddbreak')],
  Custinvd: [times('cidvalue', 'cidrate', 'cidqty'), times('cidtax', 'cidratetax', 'cidqty')],
  Costs: [
    times('costspriceest', 'costspricerate', 'costsqtyest'),
    times('costspricetax', 'costspriceratetax', 'costsqtyest'),
  ],
};

const concerns = ({ result, from }: Rule, columns: ReadonlySet<string>): boolean =>
  [result, ...from].some((column) => columns.has(column));

/** Whether something follows from these columns, or is worked out itself. */
export const isWorkedOut = (table: string, columns: readonly string[]): boolean =>
  !!rules[table]?.some((rule) => concerns(rule, new Set(columns)));

const isClose = (one: unknown, other: unknown): boolean => Math.abs(Number(one) - Number(other)) < 0.006;

/** The results that follow from the row as it is now. What somebody has entered against the rule stays. */
export const resultsOf = (table: string, { own, theirs, both, edited }: Versions): Row =>
  Object.fromEntries(
    (rules[table] ?? [])
      .filter((rule) => concerns(rule, edited))
      .flatMap(({ result, from, work }) => {
        const source = edited.has(result) ? own : theirs;
        const [before, now] = [source, both].map((row) => work(...from.map((column) => row[column] ?? '')));
        if (before === undefined || now === undefined || before === now || !isClose(before, source[result])) return [];
        return [[result, now]];
      }),
  );
