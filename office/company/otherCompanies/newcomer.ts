import type { OfficeRow } from '../createRows';
import type { OtherCompany } from './otherCompany';

/**
 * The only settings that this company has, because the app needs them. The last four have no value. They must exist
 * nevertheless, so that the device can store the user's own value in them.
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

/** The codes that this company hasn't entered, by type. */
const omittedCodes: Record<string, (row: OfficeRow) => boolean> = {
  Setting: ({ ccode }) => !(ccode! in settings),
  SysParam: ({ ccode }) => !(ccode! in parameters),
  Action: ({ ccode }) => ccode === 'SURVEY',
  // The questionnaire "Job finished" is in the menu, but it has no questions yet.
  Rating: ({ cdefault }) => cdefault === 'JobFinish',
};

/**
 * Converts lengths from centimetres to millimetres, because a company that hasn't set a unit has millimetres. Also
 * removes the short names of the staff.
 */
function convertRow(row: OfficeRow): OfficeRow {
  const lengths = ['cdepth', 'cwidth', 'cheight'].flatMap((column) =>
    row[column] ? [[column, `${Number(row[column]) * 10}`]] : [],
  );
  const isStaff = row.ctype === 'Labour' || row.ctype === 'Payemp';
  return { ...row, ...Object.fromEntries(lengths), ...(isStaff && { cshort: '' }) };
}

/**
 * A sample company that is new. It has entered its staff, its catalogue and its menus, but has hardly any settings.
 * With it, tests find faults that the settings of the practice company would hide.
 */
export const newcomer: OtherCompany = {
  name: 'Lantern & Daughters, an office that has set nothing yet',
  settings,
  parameters,
  isOmitted: (row) => !!omittedCodes[row.ctype ?? '']?.(row),
  convertRow,
};
