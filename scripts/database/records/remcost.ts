import { add } from './items/addItems';
import { checked } from './items/checkMarks';
import { getCheckTypes, setCheckTypes } from './items/checkTypes';
import { confirmTask, tasks, updateTask } from './items/dailyTasks';
import { dayActions, processDayResults } from './items/dayActions';
import { checkBarcode, checkrcno } from './items/itemDuplicates';
import { nextNumber } from './items/itemNumbers';
import { itemReads } from './items/itemReads';
import type { InventoryAddWrapper } from './items/itemRequest';
import { getCratePadding, preSave } from './items/itemSave';
import { checkRecalc } from './items/materials';
import { type ItemFilter, remcostTable } from './items/remcostTable';

/** One record asks for items, and for new ones. */
export type ItemWrapper = ItemFilter & InventoryAddWrapper;

/** Everything a job or a working day consists of: inventory, materials, labour, vehicles, objects, tasks of the menus. */
export const remcost = {
  ...remcostTable,
  ...itemReads,
  wrapper: (given?: ItemWrapper, defaults?: ItemWrapper): ItemWrapper => ({ ...defaults, ...given }),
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
