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
import { type ItemFilter, jobLineTable } from './remcostTable';

/** Callers may put the options of `get` and `add` into one object. */
type ItemWrapper = ItemFilter & InventoryAddWrapper;

/** The lines of jobs and working days: items, materials, crew, vehicles and tasks. */
export const remcost = {
  ...jobLineTable,
  /** Reads the working hours of the people who drive a vehicle, by the `rcid` of its line. */
  getByApplyid: (vehicleLineId: FilterValue) =>
    jobLineTable.get([{ name: 'rcapplyid', op: 'key', val: vehicleLineId }]),
  getType: (type: string) => jobLineTable.get({ type }),
  wrapper: (options?: ItemWrapper, defaults?: ItemWrapper): ItemWrapper => ({ ...defaults, ...options }),
  add: addJobItems,
  nextNumber, // the highest item number in use
  preSave, // completes an edited item
  getCratePadding,
  checkrcno, // whether an item number is unique
  checkBarcode, // whether a barcode is unique
  checked, // saves the result of an item in an inventory check
  mark, // saves the results of several items
  getCheckTypes,
  saveCheckNames,
  deleteCheck,
  hasResultsAtOtherAppointments,
  tasks: addDailyTasks,
  updateTask,
  finishPendingTask,
  clearPendingTask,
  checkRecalc, // recalculates the packing materials
  readTodaysAppointments,
  ...externalApi,
};
