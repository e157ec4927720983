import type { Remcost } from '#database/rows';
import type { SelectedRow } from '#records/base/record';
import { type CheckColumn, columnsOfCheck, numbersOfChecks } from '#records/items/checks/checkColumns';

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
export type CheckOffLine = Readonly<
  Omit<SelectedRow<'Remcost', (typeof own)[number]>, 'groupId'> & Partial<Pick<Remcost, CheckColumn>>
>;

export const checkOffColumns = (checks: number) => [
  ...own,
  ...numbersOfChecks(1, Math.max(checks, 1)).flatMap((n) => Object.values(columnsOfCheck(n))),
];
