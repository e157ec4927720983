import { add } from './addItems';
import { checked } from './checkMarks';
import { getCheckTypes, setCheckTypes } from './checkTypes';
import { confirmTask, tasks, updateTask } from './dailyTasks';
import { dayActions, processDayResults } from './dayActions';
import { checkBarcode, checkrcno } from './itemDuplicates';
import { nextNumber } from './itemNumbers';
import { itemReads } from './itemReads';
import type { InventoryAddWrapper } from './itemRequest';
import { getCratePadding, preSave } from './itemSave';
import { checkRecalc } from './materials';
import { type ItemFilter, remcostTable } from './remcostTable';

/** One record asks for items, and for new ones. */
export type ItemWrapper = ItemFilter & InventoryAddWrapper;

/** Everything a job or a working day consists of: inventory, materials, labour, vehicles, objects, tasks of the menus. */
export const remcost = {
  ...remcostTable,
  ...itemReads,
  wrapper: (given?: ItemWrapper): ItemWrapper => ({ ...given }),
  add,
  nextNumber,
  preSave,
  getCratePadding,
  checkrcno,
  checkBarcode,
  checked,
  getCheckTypes,
  setCheckTypes,
  tasks,
  updateTask,
  confirmTask,
  checkRecalc,
  processDayResults,
  dayActions,
};
