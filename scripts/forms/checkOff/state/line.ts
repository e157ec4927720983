import type { Remcost } from '#database/rows';
import type { Found } from '#records/base/record';
import { checkNumbers, type MarkColumn, markColumns } from '#records/items/checks/checkColumns';

const own = [
  'tableID',
  'riid',
  'inid',
  'rctype',
  'rcno',
  'rcbarcode',
  'rcdesc',
  'rccondition',
  'rcto',
  'rcpackshortcut',
  'rclocation',
  'rcdiary',
  'rcmissing',
  'rcnotdelivered',
  'rcnotcollected',
] as const;

/** What the screen holds of an inventory line: of its seventy columns of marks only those of the job's checks. */
export type Line = Readonly<
  Omit<Found<'Remcost', (typeof own)[number]>, 'groupId'> & Partial<Pick<Remcost, MarkColumn>>
>;

export const lineColumns = (checks: number) => [
  ...own,
  ...checkNumbers(1, Math.max(checks, 1)).flatMap((n) => {
    const { time: _, ...shown } = markColumns(n);
    return Object.values(shown);
  }),
];

/** What stands on the piece's label. Older devices numbered a scanned line "NaN". */
export const labelOf = ({ rctype, rcno, rcbarcode }: Line): string =>
  rctype === 'Object' || ['', 'NaN'].includes(rcno) ? rcbarcode : rcno;
