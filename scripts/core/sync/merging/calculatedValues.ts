import { productTax } from '#records/account/prices';
import { addTax, formatRate, sum, taxOnQuantity, toDecimal, toTwoDecimals } from '#values/money';
import { workedHours } from '#values/time/hours';
import { product } from '#values/units';
import type { RowVersions } from './itemQuantities';

/*
 * Hours, totals and amounts follow from other cells of their row. When a colleague has changed one of these and the
 * user another, neither phone has worked out the result for both.
 */

type Row = Readonly<Record<string, string>>;

interface Rule {
  result: string;
  from: readonly string[];
  /** How many there are of what has a price. */
  pieces?: string;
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

/** A line costs its rate without tax times the quantity, and the tax on that; it is stored with the tax in it. */
function priced(
  value: string,
  tax: string,
  pieces: string,
  ...rate: [rate: string, tax: string, taxRate: string]
): Rule[] {
  const ofOne = [...rate, 'gstcode'];
  const from = [pieces, ...ofOne];
  const price = ([quantity, each, taxOfEach, taxRate, ctax]: string[]) => {
    const net = toDecimal(each).minus(toTwoDecimals(taxOfEach)).times(toDecimal(quantity));
    return { net, taxes: taxOnQuantity(net, taxRate || productTax({ ctax }).ccost, taxOfEach, quantity) };
  };
  const one = (cells: string[]) => price(['1', ...cells]);
  return [
    { result: value, from, pieces, work: (...cells) => addTax(toTwoDecimals(price(cells).net), price(cells).taxes) },
    { result: tax, from, pieces, work: (...cells) => toTwoDecimals(price(cells).taxes) },
    {
      result: rate[0],
      from: ofOne,
      work: (...cells) => formatRate(sum([one(cells).net, toTwoDecimals(one(cells).taxes)])),
    },
    { result: rate[1], from: ofOne, work: (...cells) => toTwoDecimals(one(cells).taxes) },
  ];
}

const rules: Readonly<Record<string, readonly Rule[]>> = {
  Remcost: [
    hours('rcact', 'rcstart', 'rcfinish', 'rcbreaks'),
    times('rccubetot', 'rccube', 'rcest'),
    times('rckgstotal', 'rckgs', 'rcest'),
    times('rclbstotal', 'rclbs', 'rcest'),
  ],
  Diary: [hours('ddhoursact', 'ddtime', 'ddfinish', 'ddbreak')],
  Custinvd: priced('cidvalue', 'cidtax', 'cidqty', 'cidrate', 'cidratetax', 'cidtaxrate'),
  Costs: priced(
    'costspriceest',
    'costspricetax',
    'costsqtyest',
    'costspricerate',
    'costspriceratetax',
    'costspricetaxrate',
  ),
};

const concerns = ({ result, from }: Rule, columns: ReadonlySet<string>): boolean =>
  [result, ...from].some((column) => columns.has(column));

/** Whether something follows from these columns, or is worked out itself. */
export const affectsCalculatedValues = (table: string, columns: readonly string[]): boolean =>
  !!rules[table]?.some((rule) => concerns(rule, new Set(columns)));

/** Whether the row says what follows by the rule. The office may have multiplied a price of one with its rounded tax. */
const isResult = ({ result, pieces = '' }: Rule, text: string, row: Row): boolean =>
  Math.abs(Number(text) - Number(row[result])) < 0.006 + Math.abs(Number(row[pieces] ?? 0)) / 100;

/** The results that follow from the row as it is now. What somebody has entered against the rule stays. */
export const recalculateValues = (table: string, { local, remote, merged, editedColumns }: RowVersions): Row =>
  Object.fromEntries(
    (rules[table] ?? [])
      .filter((rule) => concerns(rule, editedColumns))
      .flatMap((rule) => {
        const { result, from, work } = rule;
        const source = editedColumns.has(result) ? local : remote;
        const [before, now] = [source, merged].map((row) => work(...from.map((column) => row[column] ?? '')));
        if (before === undefined || now === undefined || before === now || !isResult(rule, before, source)) return [];
        return [[result, now]];
      }),
  );
