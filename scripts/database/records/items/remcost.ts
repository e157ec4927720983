import type { FilterValue } from '../base/filter';
import { addJobItems } from './adding/addItems';
import { checkBarcode, checkrcno } from './adding/itemDuplicates';
import { nextNumber } from './adding/itemNumbers';
import type { InventoryAddWrapper } from './adding/itemRequest';
import { getCratePadding, preSave } from './adding/itemSave';
import { checked, mark } from './checks/checkOff';
import { deleteCheck, getCheckTypes, hasResultsOfOtherEntries, saveCheckNames } from './checks/checkTypes';
import { addDailyTasks, clearPendingTask, finishPendingTask, updateTask } from './dailyTasks';
import { checkRecalc, readTodaysEntries } from './materials/materials';
import { externalApi } from './remcost.external';
import { type ItemFilter, remcostTable } from './remcostTable';

/** One record asks for items, and for new ones. */
type ItemWrapper = ItemFilter & InventoryAddWrapper;

/** Everything a job or a working day consists of: inventory, materials, labour, vehicles, objects, tasks of the menus. */
export const remcost = {
  ...remcostTable,
  /** The lines of the crew who drive a vehicle, by the vehicle line's `rcid`. */
  getByApplyid: (id: FilterValue) => remcostTable.get([{ name: 'rcapplyid', op: 'key', val: id }]),
  getType: (type: string) => remcostTable.get({ type }),
  wrapper: (given?: ItemWrapper, defaults?: ItemWrapper): ItemWrapper => ({ ...defaults, ...given }),
  add: addJobItems,
  nextNumber,
  preSave,
  getCratePadding,
  checkrcno,
  checkBarcode,
  checked,
  mark,
  getCheckTypes,
  saveCheckNames,
  deleteCheck,
  hasResultsOfOtherEntries,
  tasks: addDailyTasks,
  updateTask,
  finishPendingTask,
  clearPendingTask,
  checkRecalc,
  readTodaysEntries,
  ...externalApi,
};
