import type { Remcost } from '#database/rows';
import type { Found } from '#records/base/record';
import { checkNumbers, type MarkColumn, markColumns } from '#records/items/checks/checkColumns';

const own = [
  'tableID',
  'riid',
  'rcunique',
  'inid',
  'rctype',
  'rcno',
  'rclot',
  'rctag',
  'rcbarcode',
  'rcdesc',
  'rcest',
  'rccondition',
  'rccurrentcondition',
  'rcto',
  'rcpackshortcut',
  'rclocation',
  'rcdiary',
  'rcmissing',
  'rcnotdelivered',
  'rcnotcollected',
  'rcmarktypeall',
] as const;

/** What the screen holds of an inventory line: of its seventy columns of marks only those of the job's checks. */
export type Line = Readonly<
  Omit<Found<'Remcost', (typeof own)[number]>, 'groupId'> & Partial<Pick<Remcost, MarkColumn>>
>;

export const lineColumns = (checks: number) => [
  ...own,
  ...checkNumbers(1, Math.max(checks, 1)).flatMap((n) => Object.values(markColumns(n))),
];
