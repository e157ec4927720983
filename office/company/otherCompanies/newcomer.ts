import type { OfficeRow } from '../createRows';
import type { OtherCompany } from './otherCompany';

/**
 * The app needs these settings. The last four have no value, but must exist, so that the device can store the user's
 * own value in them.
 */
const settings: OfficeRow = {
  EmailInterface: 'Brantlow',
  SMSInterface: 'Quillcast',
  MessageCheckInterval: '5',
  WarehouseBarcodingEnabled: 'Yes',
  InventoryTypeMaterialRecalc: 'both',
  UseAutoInventoryNumbers: '',
  ShowEditorAddingInventory: '',
  ShowPackingAddingInventory: '',
  ShowConditionAddingInventory: '',
};
const parameters: OfficeRow = { Country: 'GB' };

const omittedCodes: Record<string, (row: OfficeRow) => boolean> = {
  Setting: ({ ccode }) => !(ccode! in settings),
  SysParam: ({ ccode }) => !(ccode! in parameters),
  Action: ({ ccode }) => ccode === 'SURVEY',
  // The questionnaire "Job finished" is in the menu, but it has no questions yet.
  Rating: ({ cdefault }) => cdefault === 'JobFinish',
};

/** A company that hasn't set a unit has millimetres. */
function convertRow(row: OfficeRow): OfficeRow {
  const lengths = ['cdepth', 'cwidth', 'cheight'].flatMap((column) =>
    row[column] ? [[column, `${Number(row[column]) * 10}`]] : [],
  );
  const isStaff = row.ctype === 'Labour' || row.ctype === 'Payemp';
  return { ...row, ...Object.fromEntries(lengths), ...(isStaff && { cshort: '' }) };
}

/** This company has hardly any settings, so that tests find faults that those of the practice company would hide. */
export const newcomer: OtherCompany = {
  name: 'Lantern & Daughters, an office that has set nothing yet',
  settings,
  parameters,
  isOmitted: (row) => !!omittedCodes[row.ctype ?? '']?.(row),
  convertRow,
};
