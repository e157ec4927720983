import type { OfficeRow } from '../createRows';
import type { OtherCompany } from './otherCompany';

/** What no office can do without. The last four are rows without a value: by them a phone can keep its own choice. */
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

/** By kind: whether the office has left this one out. */
const left: Record<string, (row: OfficeRow) => boolean> = {
  Setting: ({ ccode }) => !(ccode! in settings),
  SysParam: ({ ccode }) => !(ccode! in parameters),
  Action: ({ ccode }) => ccode === 'SURVEY',
  // The visit's last list is in the menu, and nobody has written its questions.
  Rating: ({ cdefault }) => cdefault === 'JobFinish',
};

/** Who names no unit has his lengths in millimetres. Of the staff, nobody has a short name. */
function figures(row: OfficeRow): OfficeRow {
  const sides = ['cdepth', 'cwidth', 'cheight'].flatMap((side) =>
    row[side] ? [[side, `${Number(row[side]) * 10}`]] : [],
  );
  const isStaff = row.ctype === 'Labour' || row.ctype === 'Payemp';
  return { ...row, ...Object.fromEntries(sides), ...(isStaff && { cshort: '' }) };
}

/** Has entered its people, goods and menus, and set nothing: what the practice company has set, hides no fault here. */
export const newcomer: OtherCompany = {
  name: 'Lantern & Daughters, an office that has set nothing yet',
  settings,
  parameters,
  isOmitted: (row) => !!left[row.ctype ?? '']?.(row),
  convertRow: figures,
};
