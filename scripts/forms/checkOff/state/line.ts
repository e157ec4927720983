import type { JobLine } from '#database/rows';
import type { SelectedRow } from '#records/base/record';
import { type CheckColumn, columnsOfCheck, numbersOfChecks } from '#records/items/checks/checkColumns';

/** The columns that the check-off page reads of each inventory item, besides the item's results in the checks. */
const itemColumns = [
  // The IDs: the row ID on this device, the server's key, the client ID, and the code in the catalogue.
  'tableID',
  'riid',
  'rcunique',
  'inid',
  // The label: number, lot, tag and barcode.
  'rctype',
  'rcno',
  'rclot',
  'rctag',
  'rcbarcode',
  // The description, the quantity, and the condition at loading and now.
  'rcdesc',
  'rcest',
  'rccondition',
  'rccurrentcondition',
  // Where the item goes, its container, where it is, and its diary entries.
  'rcto',
  'rcpackshortcut',
  'rclocation',
  'rcdiary',
  // Problems that a check has reported.
  'rcmissing',
  'rcnotdelivered',
  'rcnotcollected',
  // The names of the job's checks.
  'rcmarktypeall',
] as const;

/**
 * An inventory item on the check-off page. A row has seventy columns for the results of up to ten checks. Only the
 * columns of the checks that the job has are read.
 */
export type CheckOffLine = Readonly<
  Omit<SelectedRow<'Remcost', (typeof itemColumns)[number]>, 'groupId'> & Partial<Pick<JobLine, CheckColumn>>
>;

/** Returns the columns of an inventory item that the check-off page reads for a job with this number of checks. */
export const checkOffColumns = (checkCount: number) => [
  ...itemColumns,
  ...numbersOfChecks(1, Math.max(checkCount, 1)).flatMap((checkNumber) => Object.values(columnsOfCheck(checkNumber))),
];
