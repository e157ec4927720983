import type { Remcost } from '#database/rows';
import type { SelectedRow } from '#records/base/record';
import { type CheckColumn, columnsOfCheck, numbersOfChecks } from '#records/items/checks/checkColumns';

const itemColumns = [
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

/**
 * An inventory line on the check-off page. A row has seventy columns for the results of up to ten checks. Only the
 * columns of the checks that the job has are read.
 */
export type CheckOffLine = Readonly<
  Omit<SelectedRow<'Remcost', (typeof itemColumns)[number]>, 'groupId'> & Partial<Pick<Remcost, CheckColumn>>
>;

/** Returns the columns to read for a job with this number of checks. */
export const checkOffColumns = (checkCount: number) => [
  ...itemColumns,
  ...numbersOfChecks(1, Math.max(checkCount, 1)).flatMap((checkNumber) => Object.values(columnsOfCheck(checkNumber))),
];
