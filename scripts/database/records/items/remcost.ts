import type { FilterValue } from '../base/filter';
import { addJobItems } from './adding/addItems';
import { checkBarcode, checkrcno } from './adding/itemDuplicates';
import { nextNumber } from './adding/itemNumbers';
import type { InventoryAddWrapper } from './adding/itemRequest';
import { getCratePadding, preSave } from './adding/itemSave';
import { checked, mark } from './checks/checkOff';
import { deleteCheck, getCheckTypes, hasResultsAtOtherAppointments, saveCheckNames } from './checks/checkTypes';
import { addDailyTasks, clearPendingTask, finishPendingTask, updateTask } from './dailyTasks';
import { checkRecalc, readTodaysAppointments } from './materials/materials';
import { externalApi } from './remcost.external';
import { type ItemFilter, remcostTable } from './remcostTable';

/** The options of `remcost.get` and `remcost.add`, which callers may put into one object. */
type ItemWrapper = ItemFilter & InventoryAddWrapper;

/**
 * The lines of jobs and working days (table `Remcost`): inventory items, materials, working hours, vehicles, works of
 * art and the tasks of the menus.
 */
export const remcost = {
  ...remcostTable,
  /** Reads the lines of the crew that drives a vehicle, by the `rcid` of the vehicle's line. */
  getByApplyid: (id: FilterValue) => remcostTable.get([{ name: 'rcapplyid', op: 'key', val: id }]),
  getType: (type: string) => remcostTable.get({ type }),
  wrapper: (options?: ItemWrapper, defaults?: ItemWrapper): ItemWrapper => ({ ...defaults, ...options }),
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
  hasResultsAtOtherAppointments,
  tasks: addDailyTasks,
  updateTask,
  finishPendingTask,
  clearPendingTask,
  checkRecalc,
  readTodaysAppointments,
  ...externalApi,
};
