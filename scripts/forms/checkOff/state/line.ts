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

/** What can be wrong with a piece, in the order in which it is told. */
export const troubles = [
  { letter: 'M', flag: 'missing', column: 'rcmissing', name: 'Missing', remedy: 'Found' },
  { letter: 'D', flag: 'notdelivered', column: 'rcnotdelivered', name: 'Not Delivered', remedy: 'Delivered' },
  { letter: 'C', flag: 'notcollected', column: 'rcnotcollected', name: 'Not Collected', remedy: 'Collected' },
] as const;
