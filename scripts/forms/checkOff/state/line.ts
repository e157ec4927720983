import type { JobLine } from '#database/rows';
import type { SelectedRow } from '#records/base/record';
import { type CheckColumn, columnsOfCheck, numbersOfChecks } from '#records/items/checks/checkColumns';

const itemColumns = [
  'tableID',
  'riid', // the server's key
  'rcunique', // the client ID
  'inid', // the code in the catalogue
  'rctype',
  'rcno', // the item number
  'rclot', // the colour of the lot, which is a set of labels
  'rctag', // the number of the lot
  'rcbarcode',
  'rcdesc',
  'rcest', // the quantity
  'rccondition', // at the origin
  'rccurrentcondition', // at the destination
  'rcto', // the destination
  'rcpackshortcut', // the container
  'rclocation', // where the item is now
  'rcdiary', // the diary entries at which the item is handled
  // Problems that a check has reported.
  'rcmissing',
  'rcnotdelivered',
  'rcnotcollected',
  // The names of the job's checks.
  'rcmarktypeall',
] as const;

/**
 * A row has seventy columns for the results of up to ten checks. Only the columns of the checks that the job has are
 * read.
 */
export type CheckOffItem = Readonly<
  Omit<SelectedRow<'Remcost', (typeof itemColumns)[number]>, 'groupId'> & Partial<Pick<JobLine, CheckColumn>>
>;

export const checkOffColumns = (checkCount: number) => [
  ...itemColumns,
  ...numbersOfChecks(1, Math.max(checkCount, 1)).flatMap((checkNumber) => Object.values(columnsOfCheck(checkNumber))),
];
